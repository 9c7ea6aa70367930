import { base64, bytesFromBase64, randomBytes } from '../../base/bytes';
import { FormatError, StateError, StorageError } from '../../base/errors';
import { anyObject, filledText, flag, object, oneOf, optional, text, type JsonObject, type Reader } from '../../base/json';
import { SingleFlight } from '../../base/single-flight';
import type { HostChannels } from '../../platform/host-channels';
import type { Preferences } from '../../platform/preferences';
import type { PrivateFiles } from '../../platform/private-files';
import type { SecureStore } from '../../platform/secure-store';
import { logWarn } from '../logger';
import { storePreference, readPreferenceString } from '../stored-preference';
import { InstallationCipher, isSealed } from './installation-cipher';

/** Records whether this device has ever held an installation of this kind. */
const checkpointKey = 'fennostrada_install_security_v1';

const credentialKeys = [
  'fennostrada_token',
  'fennostrada_refresh_token',
  'fennostrada_session_domain_v1',
  'fennostrada_service_domain_v1',
];

/** Read at every start, one after the other. */
const askedAtStart = ['fennostrada_service_domain_v1', 'fennostrada_session_domain_v1', 'fennostrada_token'];

const isConsentKey = (namespace: string) => (key: string) =>
  key === `${namespace}_privacy_agreed` ||
  key.startsWith(`${namespace}_privacy_consent_`) ||
  key === `${namespace}_privacy_purpose_consent_v1`;
const isChinaConsentKey = isConsentKey('fennostrada');
const isGlobalConsentKey = isConsentKey('fennostrada_global');

/** What a reinstalled app must not inherit from the installation before it. */
function isInstallationBound(key: string): boolean {
  return (
    credentialKeys.includes(key) || isChinaConsentKey(key) || isGlobalConsentKey(key) || key === 'fennostrada_last_login_method'
  );
}

const installationKey: Reader<Uint8Array<ArrayBuffer>> = (value, path) => {
  const key = bytesFromBase64(text(value, path));
  if (key.length !== 32) throw new FormatError(`${path}: expected 32 bytes`);
  return key;
};

const readState = object({
  schema: oneOf(1),
  id: filledText,
  key: installationKey,
  ready: flag,
  migrate: flag,
  domainOrigin: optional(oneOf('new', 'legacy')),
});

interface InstallationParts {
  readonly host: HostChannels;
  readonly files: PrivateFiles;
  readonly secureStore: SecureStore;
  readonly preferences: Preferences;
}

interface Security {
  readonly id: string;
  readonly cipher: InstallationCipher;
  readonly path: string;
  /** The state file as it stands, with members that only other versions of the app know. */
  state: JsonObject;
}

/** The identity of this installation, and the texts that only it can read. */
export class InstallationStore {
  readonly #parts: InstallationParts;
  readonly #setUp = new SingleFlight<Security>();
  #security: Security | undefined;
  /** Texts that are decrypted before a caller asks for them. */
  readonly #ahead = new Map<string, { readonly sealed: string; readonly plain: Promise<string> }>();

  constructor(parts: InstallationParts) {
    this.#parts = parts;
  }

  /** Must have succeeded before anything else here is used. After a failure it can be tried again. */
  async ensureInstallationSecurity(): Promise<void> {
    this.#security ??= await this.#setUp.join(() => this.#secure());
  }

  /** Starts over as if the app had just been installed: without the session and the consents of before. */
  async renewInstallation(): Promise<void> {
    await this.#writeState(await this.#locateState(), newState('new'));
    this.#security = undefined;
    await this.ensureInstallationSecurity();
  }

  get installationId(): string {
    return this.#ready().id;
  }

  async readInstallationCredential(key: string): Promise<string | null> {
    const { cipher } = this.#ready();
    const ahead = this.#ahead.get(key);
    this.#ahead.delete(key);
    try {
      const sealed = await this.#parts.secureStore.read(key);
      if (sealed === null) return null;
      return await (ahead?.sealed === sealed ? ahead.plain : cipher.openCredential(key, sealed));
    } catch (error) {
      throw new StateError('Installation credential could not be read', { cause: error });
    }
  }

  async writeInstallationCredential(key: string, plain: string): Promise<void> {
    const sealed = await this.#ready().cipher.sealCredential(key, plain);
    try {
      await this.#parts.secureStore.write(key, sealed);
    } catch (error) {
      throw new StorageError('Installation credential could not be saved', { cause: error });
    }
  }

  async deleteInstallationCredential(key: string): Promise<void> {
    this.#ready();
    try {
      await this.#parts.secureStore.delete(key);
    } catch (error) {
      throw new StorageError('Installation credential could not be deleted', { cause: error });
    }
  }

  /** A value kept beside the installation's identity, out of reach of a copied or restored preference. */
  readSecurityCheckpoint(name: string): unknown {
    return this.#ready().state[name];
  }

  async writeSecurityCheckpoint(name: string, value: JsonObject): Promise<void> {
    const security = this.#ready();
    const state = { ...security.state, [name]: value };
    await this.#writeState(security.path, state);
    security.state = state;
  }

  #ready(): Security {
    if (!this.#security) throw new StateError('Installation security is not ready');
    return this.#security;
  }

  async #secure(): Promise<Security> {
    const path = await this.#locateState();
    const stored = await this.#parts.files.read(path);
    let state = stored === null ? null : readableState(stored);
    if (!state) {
      state = newState(stored === null && this.#isUpgrade() ? 'legacy' : 'new');
      await this.#writeState(path, state);
    }
    const { id, key, ready, migrate, domainOrigin } = readState(state);
    const [cipher, credentials] = await Promise.all([
      InstallationCipher.create(id, key),
      this.#parts.secureStore.readAll().catch(() => new Map<string, string>()),
    ]);
    for (const name of askedAtStart) {
      const sealed = credentials.get(name);
      if (sealed === undefined) continue;
      const plain = cipher.openCredential(name, sealed);
      plain.catch(() => undefined);
      this.#ahead.set(name, { sealed, plain });
    }
    const security = { id, cipher, path, state };
    if (!ready) {
      const { preferences } = this.#parts;
      await storePreference(preferences, checkpointKey, true, 'Installation migration checkpoint could not be saved');
      if (migrate) await this.#adoptCredentials(cipher);
      else await this.#forgetEarlierInstallation(domainOrigin === 'legacy');
      security.state = { ...state, ready: true, migrate: false };
      await this.#writeState(path, security.state);
    }
    return security;
  }

  async #locateState(): Promise<string> {
    const directory = await this.#parts.host.invoke('com.quenmarsh.shared/installation_security', 'getSecurityDirectory', {
      namespace: 'fennostrada',
    });
    if (typeof directory !== 'string' || directory === '') {
      throw new StateError('Installation security directory is unavailable');
    }
    return `${directory}/installation-v1.json`;
  }

  /** Whether the app was in use here before installations had a state. */
  #isUpgrade(): boolean {
    const { preferences } = this.#parts;
    return (
      preferences.get(checkpointKey) === undefined &&
      preferences.keys().some((key) => isChinaConsentKey(key) || key === 'fennostrada_wordbook_v1')
    );
  }

  async #writeState(path: string, state: JsonObject): Promise<void> {
    await this.#parts.files.write(`${path}.pending`, JSON.stringify(state));
    await this.#parts.files.rename(`${path}.pending`, path);
  }

  /** Secure stores outlive the app on some devices, and preferences come back from backups. */
  async #forgetEarlierInstallation(keepChinaConsent: boolean): Promise<void> {
    const { secureStore, preferences } = this.#parts;
    for (const key of credentialKeys) await secureStore.delete(key);
    for (const key of preferences.keys()) {
      if (!isInstallationBound(key) || (keepChinaConsent && isChinaConsentKey(key))) continue;
      await storePreference(preferences, key, null, 'Security preference cleanup failed');
    }
  }

  /** Seals the session of an app version that kept it unsealed. */
  async #adoptCredentials(cipher: InstallationCipher): Promise<void> {
    const { secureStore, preferences } = this.#parts;
    for (const key of credentialKeys) {
      const secure = await secureStore.read(key);
      const found = secure || readPreferenceString(preferences, key);
      if (!found) {
        await secureStore.delete(key);
      } else {
        const plain = isSealed(found) ? await cipher.openCredential(key, found) : found;
        if (found !== secure || !isSealed(found)) await secureStore.write(key, await cipher.sealCredential(key, plain));
        const kept = await secureStore.read(key);
        if (kept === null || (await cipher.openCredential(key, kept)) !== plain) {
          throw new StateError('Security migration verification failed');
        }
      }
      if (preferences.get(key) !== undefined) await storePreference(preferences, key, null, 'Legacy token cleanup failed');
    }
  }
}

function newState(domainOrigin: 'new' | 'legacy'): JsonObject {
  return {
    schema: 1,
    id: base64(randomBytes(16)).replaceAll('+', '-').replaceAll('/', '_'),
    key: base64(randomBytes(32)),
    ready: false,
    migrate: false,
    domainOrigin,
  };
}

/** Null for a damaged state. Nothing can be decrypted with it, so the app starts over instead of failing at every start. */
function readableState(content: string): JsonObject | null {
  try {
    const state = anyObject(JSON.parse(content));
    readState(state);
    return state;
  } catch {
    logWarn('Installation', 'damaged_state_replaced');
    return null;
  }
}
