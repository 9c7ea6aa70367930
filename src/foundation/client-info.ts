import { base64 } from '../base/bytes';
import type { Device } from '../platform/device';
import type { Preferences } from '../platform/preferences';
import type { DistributionContext } from './installation/distribution';
import { readPreferenceString } from './stored-preference';

/** What the service may know of this device. The keys are as short as the header that carries them. */
export interface ClientInfo {
  /** An identifier that this app made up for the device. */
  readonly did: string;
  /** Operating system. */
  readonly p: string | undefined;
  /** Distribution channel and store; `pcm` and `pcr` when they aren't sure. */
  readonly dg: string;
  readonly pc: string;
  readonly pcm: 1 | undefined;
  readonly pcr: string | undefined;
  /** App version and build. */
  readonly av: string | undefined;
  readonly bn: string | undefined;
  /** Version of the operating system, and device model. */
  readonly ov: string | undefined;
  readonly dm: string | undefined;
  /** Locale and time zone. */
  readonly l: string | undefined;
  readonly tz: string;
  /** First launch on this device; else the version of the launch before, when it was another one. */
  readonly fl: 1 | undefined;
  readonly lv: string | undefined;
}

interface ClientInfoParts {
  readonly preferences: Preferences;
  readonly device: Device;
  readonly distribution: DistributionContext;
  /** Whether the guardian has agreed that the service may know. */
  readonly hasAcceptedCurrentPolicy: () => boolean;
}

export class ClientInfoHeaderProvider {
  readonly #parts: ClientInfoParts;
  #info: Promise<ClientInfo> | undefined;

  constructor(parts: ClientInfoParts) {
    this.#parts = parts;
  }

  /** Reads the device once: only the first reading can tell a first launch. An uncertain channel is looked at again. */
  loadClientInfo(): Promise<ClientInfo> {
    this.#info ??= readClientInfo(this.#parts).finally(() => {
      if (this.#parts.distribution.unresolved) this.#info = undefined;
    });
    return this.#info;
  }

  /** The headers that describe this device to the service; none without consent. */
  async buildClientInfoHeaders(): Promise<Readonly<Record<string, string>>> {
    if (!this.#parts.hasAcceptedCurrentPolicy()) return {};
    const info = await this.loadClientInfo();
    return {
      'X-Client-Info': base64(new TextEncoder().encode(JSON.stringify(info))),
      'X-Device-Id': info.did,
    };
  }
}

async function readClientInfo({ preferences, device, distribution }: ClientInfoParts): Promise<ClientInfo> {
  const description = await device.describe().catch(() => {
    trace('deviceInfoUnavailable');
    return null;
  });
  const version = filled(device.app.version);
  return {
    did: await deviceId(preferences),
    p: filled(device.operatingSystem),
    dg: distribution.channel,
    pc: distribution.store,
    pcm: distribution.unresolved ? 1 : undefined,
    pcr: distribution.unresolved ? filled(distribution.rawChannel) : undefined,
    av: version,
    bn: filled(device.app.build),
    ov: filled(description?.release),
    dm: filled(description?.model),
    l: filled(device.locales.get()[0]),
    tz: device.timeZone(),
    fl: (await isFirstLaunch(preferences)) ? 1 : undefined,
    lv: await lastVersion(preferences, version),
  };
}

async function deviceId(preferences: Preferences): Promise<string> {
  const stored = firstNonEmptyPreference(preferences, [
    'client_device_id',
    'remote_config_device_id',
    'fennostrada.installation_id.v1',
  ])?.trim();
  // Sixteen hexadecimal digits are an identifier of the device itself, which older versions used.
  const usable = stored && /^[A-Za-z0-9._:-]{1,128}$/.test(stored) && !/^[0-9a-fA-F]{16}$/.test(stored);
  if (!usable) trace('generatedAppScopedDeviceId');
  const id = usable ? stored : crypto.randomUUID();
  await remember(preferences, 'client_device_id', id);
  return id;
}

async function isFirstLaunch(preferences: Preferences): Promise<boolean> {
  const marks = ['client_has_launched', 'remote_config_has_launched'];
  const first = marks.every((key) => preferences.get(key) === undefined);
  await remember(preferences, 'client_has_launched', true);
  return first;
}

async function lastVersion(preferences: Preferences, current: string | undefined): Promise<string | undefined> {
  const last = firstNonEmptyPreference(preferences, ['client_last_version', 'remote_config_last_version']);
  if (current) await remember(preferences, 'client_last_version', current);
  return last === current ? undefined : last;
}

/** Writes only what is new: the first request of every start waits for this. */
async function remember(preferences: Preferences, key: string, value: string | boolean): Promise<void> {
  if (preferences.get(key) !== value) await preferences.set(key, value);
}

function firstNonEmptyPreference(preferences: Preferences, keys: readonly string[]): string | undefined {
  return keys.map((key) => readPreferenceString(preferences, key)).find((value) => value) ?? undefined;
}

function filled(value: string | null | undefined): string | undefined {
  return value?.trim() || undefined;
}

function trace(event: string): void {
  console.debug(`[app_client_info] ${event}`);
}
