import { errorKind, StateError } from '../../base/errors';
import { flag, object, optional, orFail, text, type Read } from '../../base/json';
import { SingleFlight } from '../../base/single-flight';
import type { Preferences } from '../../platform/preferences';
import { logWarn } from '../logger';
import type { ServiceRegion } from '../region';
import { storePreference, readPreferenceString } from '../stored-preference';
import { consentRecordToJson, parseBinding, type AcceptedPolicy, type PrivacyConsentRecord } from './binding-record';
import type { InstallationStore } from './installation';

/** The name of the binding in each of the three places that keep it. */
const bindingKey = 'fennostrada_service_domain_v1';
const checkpointName = 'serviceDomain';

const wordbookKey = 'fennostrada_wordbook_v1';
const isolatedKey = 'fennostrada_legacy_wordbook_isolated_v1';

/** The binding, and whether it has reached all three places. */
const readCheckpoint = object({
  record: text,
  complete: flag,
  previousRecord: optional(text),
});

interface StoredBinding {
  readonly binding: PrivacyConsentRecord;
  readonly previous: PrivacyConsentRecord | undefined;
  /** Whether all three places hold it. */
  readonly whole: boolean;
}

interface ServiceDomainParts {
  readonly installation: InstallationStore;
  readonly preferences: Preferences;
  /** What the guardian accepted of the region's current policy, as long as that holds. */
  readonly acceptedConsentForRegion: (region: ServiceRegion) => AcceptedPolicy | null;
  /** Puts away what a user of this region still has on the device, before the installation leaves it. */
  readonly leaveRegion: (region: ServiceRegion) => Promise<void>;
}

/**
 * Binds the installation to one region. The binding is kept in three places, so that a copied, stale or
 * half-written one is found out or mended when it is loaded.
 */
export class ServiceDomainStore {
  readonly #parts: ServiceDomainParts;
  readonly #setUp = new SingleFlight<PrivacyConsentRecord>();
  #binding: PrivacyConsentRecord | undefined;

  constructor(parts: ServiceDomainParts) {
    this.#parts = parts;
  }

  /** The region for data that must not be stored under a wrong one. */
  boundRegionCode(): ServiceRegion {
    if (!this.#binding || !this.#checkpoint()?.complete) throw new StateError('Service binding is not ready');
    return this.#binding.region;
  }

  /** Secures the installation and loads its binding; a new installation is bound to "CN". */
  ensureInstallationDomain(): Promise<PrivacyConsentRecord> {
    return this.#setUp.join(async () => {
      const { installation } = this.#parts;
      await installation.ensureInstallationSecurity();
      const stored = await this.#find().catch(async (error: unknown) => {
        // The binding was copied from elsewhere or is damaged. The session and the consents beside it no longer count, but the
        // family can start over.
        logWarn('ServiceDomain', `binding_refused type=${errorKind(error)}`);
        await installation.renewInstallation();
        return null;
      });
      await this.#isolateEarlierWordbook();
      const { installationId } = installation;
      const binding = stored?.binding ?? {
        installationId,
        region: 'CN',
        accepted: null,
        revision: 0,
        origin: 'CN',
        consents: {},
      };
      if (!stored?.whole) await this.#commit(binding, stored?.previous);
      this.#binding = binding;
      return binding;
    });
  }

  /** Notes in the binding which policy version the guardian accepted. */
  async refreshBindingPolicy(): Promise<void> {
    const binding = this.#binding;
    if (!binding) throw new StateError('Service binding is not ready');
    const accepted = this.#parts.acceptedConsentForRegion(binding.region);
    if (!accepted) throw new StateError('Current service policy has not been accepted');
    if (accepted.policyVersion === binding.accepted?.policyVersion) return;
    await this.#replace(binding, { accepted });
  }

  /** Moves the installation to another region, without the session and the words of the one it leaves. */
  async rebindRegion(region: ServiceRegion): Promise<void> {
    const binding = this.#binding;
    if (!binding) throw new StateError('Installation domain is not ready');
    if (region === binding.region) return;
    const { installation, acceptedConsentForRegion, leaveRegion } = this.#parts;
    await leaveRegion(binding.region);
    await this.#setWordbookAside(
      `fennostrada_unclaimed_wordbook_v1:${binding.region}:${binding.installationId}:${binding.revision}`,
      'Previous region learning records could not be preserved',
    );
    for (const key of ['fennostrada_token', 'fennostrada_refresh_token', 'fennostrada_session_domain_v1']) {
      await installation.deleteInstallationCredential(key);
    }
    await this.#replace(binding, {
      region,
      accepted: acceptedConsentForRegion(region),
      consents: binding.accepted ? { ...binding.consents, [binding.region]: binding.accepted } : binding.consents,
    });
  }

  /** Takes back a move that stopped half-way: until then the next start would finish it. */
  async keepRegion(): Promise<void> {
    const { installation, preferences } = this.#parts;
    if (!this.#binding || this.#checkpoint()?.complete) return;
    const record = consentRecordToJson(this.#binding);
    await installation.writeInstallationCredential(bindingKey, record);
    await storePreference(preferences, bindingKey, record, 'Domain preference write failed');
    // This comes last: if the app stops before it, the next start can still finish the move.
    await installation.writeSecurityCheckpoint(checkpointName, { record, complete: true });
  }

  async #replace(previous: PrivacyConsentRecord, changes: Partial<PrivacyConsentRecord>): Promise<void> {
    const next = { ...previous, ...changes, revision: previous.revision + 1 };
    await this.#commit(next, previous);
    this.#binding = next;
  }

  /** Reads the binding from its three places and compares them. It changes nothing. */
  async #find(): Promise<StoredBinding | null> {
    const { installation, preferences } = this.#parts;
    const checkpoint = this.#checkpoint();
    // A copy that can't be read counts as missing. It is written again from the other two.
    const credential = await installation.readInstallationCredential(bindingKey).catch(() => null);
    const preference = readPreferenceString(preferences, bindingKey);
    const parse = (json: string) => parseBinding(json, installation.installationId);
    const [binding, ...copies] = [checkpoint?.record ?? null, credential, preference].filter((json) => json !== null).map(parse);
    if (!binding) return null;
    if (!checkpoint && credential === null) throw new StateError('Domain binding has no installation proof');
    const previous = checkpoint?.previousRecord ? parse(checkpoint.previousRecord) : undefined;
    const pending = checkpoint?.complete === false;
    if (!copies.every((copy) => same(copy, binding) || (pending && isSucceeded(copy, binding, previous)))) {
      throw new StateError('Conflicting installation domain bindings');
    }
    return { binding, previous, whole: checkpoint?.complete === true && copies.length === 2 };
  }

  #checkpoint(): Read<typeof readCheckpoint> | null {
    const stored = this.#parts.installation.readSecurityCheckpoint(checkpointName);
    return optional(orFail(readCheckpoint, 'Invalid installation domain checkpoint'))(stored);
  }

  /** Announces the binding before it is written anywhere, so that the next start can finish what stops half-way. */
  async #commit(binding: PrivacyConsentRecord, previous?: PrivacyConsentRecord): Promise<void> {
    const { installation, preferences } = this.#parts;
    const json = consentRecordToJson(binding);
    await installation.writeSecurityCheckpoint(checkpointName, {
      record: json,
      complete: false,
      ...(previous && { previousRecord: consentRecordToJson(previous) }),
    });
    await installation.writeInstallationCredential(bindingKey, json);
    if ((await installation.readInstallationCredential(bindingKey)) !== json) {
      throw new StateError('Domain binding verification failed');
    }
    await storePreference(preferences, bindingKey, json, 'Domain preference write failed');
    await installation.writeSecurityCheckpoint(checkpointName, { record: json, complete: true });
  }

  /** Words that an earlier installation left must not become those of the next user who signs in. */
  async #isolateEarlierWordbook(): Promise<void> {
    const { installation, preferences } = this.#parts;
    const { installationId } = installation;
    if (preferences.get(isolatedKey) === installationId) return;
    const place = 'fennostrada_unclaimed_cn_wordbook_v1';
    const kept = preferences.get(place);
    // The words of an even earlier installation stay as well: they are no reason to refuse to start.
    const free = kept === undefined || kept === preferences.get(wordbookKey);
    await this.#setWordbookAside(
      free ? place : `${place}:${installationId}`,
      'Unclaimed learning records could not be preserved',
    );
    await storePreference(preferences, isolatedKey, installationId, 'Legacy learning isolation checkpoint could not be saved');
  }

  async #setWordbookAside(place: string, failure: string): Promise<void> {
    const { preferences } = this.#parts;
    const words = preferences.get(wordbookKey);
    if (words === undefined) return;
    await storePreference(preferences, place, words, failure);
    await storePreference(preferences, wordbookKey, null, failure);
  }
}

function same(one: PrivacyConsentRecord, other: PrivacyConsentRecord): boolean {
  return consentRecordToJson(one) === consentRecordToJson(other);
}

/** Whether a copy is what an unfinished commit was about to replace. */
function isSucceeded(copy: PrivacyConsentRecord, next: PrivacyConsentRecord, previous?: PrivacyConsentRecord): boolean {
  if (previous) {
    return same(copy, previous) && next.revision === previous.revision + 1 && next.origin === previous.origin;
  }
  return (
    copy.region === next.region &&
    copy.revision === next.revision &&
    (copy.accepted?.policyVersion ?? 0) <= (next.accepted?.policyVersion ?? 0)
  );
}
