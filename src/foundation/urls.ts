/** An address that doesn't parse gives null. Relative addresses don't parse. */
export function tryParseUri(address: string): URL | null {
  return URL.canParse(address) ? new URL(address) : null;
}

/** Names that only mean this machine. */
export function isLoopbackHost(host: string): boolean {
  const name = host.toLowerCase();
  return name === 'localhost' || name.endsWith('.localhost') || name === '::1' || name === '[::1]' || name.startsWith('127.');
}

const reservedDomains = ['example', 'example.com', 'example.net', 'example.org', 'invalid', 'test', 'localhost'];
const privateDomains = ['local', 'internal', 'lan', 'home', 'corp'];
const numericAddress = /^(?:0x[0-9a-f]+|[0-9]+)(?:\.(?:0x[0-9a-f]+|[0-9]+))*$/;
const label = /^[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?$/;

/** Whether a host can be found from everywhere on the internet: a full name, neither reserved nor private nor an address. */
export function isPublicDnsHost(host: string): boolean {
  const name = host.toLowerCase().replace(/\.+$/, '');
  const labels = name.split('.');
  return (
    labels.length > 1 &&
    name.length < 254 &&
    labels.every((part) => label.test(part)) &&
    !numericAddress.test(name) &&
    ![...reservedDomains, ...privateDomains].some((domain) => name === domain || name.endsWith(`.${domain}`))
  );
}
