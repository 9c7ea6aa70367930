import { bytesFromBase64 } from '../base/bytes';
import { isJsonObject } from '../base/json';

const mostFields = 16;
const longestValue = 200;

/** Names, in small letters and digits only, whose values tell of a person or a device. */
const personalNames = [
  'authorization',
  'clientinfo',
  'devicefingerprint',
  'deviceid',
  'devicemodel',
  'fingerprint',
  'locale',
  'osversion',
  'timezone',
  'xclientinfo',
  'userid',
  'apibaseurl',
  'apiorigin',
  'apihost',
  'ip',
  'clientip',
  'phone',
  'email',
];
const secretWords = ['header', 'token', 'password', 'secret', 'cookie'];

const personalAssignment =
  /("?(?:x-client-info|client[_-]?info|device[_-]?(?:id|model|fingerprint)|fingerprint|os[_-]?version|locale|time[_-]?zone)"?\s*[:=]\s*)(?:"(?:[^"\\]|\\.)*"|[^\s,}\]]+)/gi;

/** Keeps only the fields of an event that describe the failure, and none that describe a person. */
export function redactLogFields(fields: Readonly<Record<string, unknown>>): Readonly<Record<string, string>> {
  return Object.fromEntries(
    Object.entries(fields)
      .map(([name, value]) => [name.trim(), redacted(textOf(value))] as const)
      .filter(([name, value]) => value !== '' && mayTell(name))
      .slice(0, mostFields),
  );
}

function mayTell(name: string): boolean {
  const plain = name.toLowerCase().replace(/[^a-z0-9]/g, '');
  return name !== '' && !personalNames.includes(plain) && !secretWords.some((word) => plain.includes(word));
}

function textOf(value: unknown): string {
  if (value === null || value === undefined) return '';
  if (typeof value === 'string') return value.trim();
  if (value instanceof Date) return value.toISOString();
  try {
    return JSON.stringify(value) ?? '';
  } catch {
    // Identifiers of the service may be larger than JSON writes.
    return String(value as bigint).trim();
  }
}

function redacted(text: string): string {
  const safe = text
    .replace(personalAssignment, '$1[REDACTED]')
    .replace(/[A-Za-z0-9+/=_-]{20,}/g, (word) => (isClientInfo(word) ? '[REDACTED]' : word));
  return safe.length > longestValue ? `${safe.slice(0, longestValue)}...` : safe;
}

/** Whether a word is the header that describes the device. */
function isClientInfo(word: string): boolean {
  try {
    const info: unknown = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytesFromBase64(word)));
    return isJsonObject(info) && ['did', 'p', 'av'].some((key) => key in info);
  } catch {
    return false;
  }
}
