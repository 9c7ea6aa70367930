import { FormatError } from '../../base/errors';
import {
  isJsonObject,
  object,
  oneOf,
  optional,
  orElse,
  orFail,
  positiveInteger,
  record,
  text,
  time,
  type Reader,
} from '../../base/json';
import type { ServiceRegion } from '../region';

/** Which version of a region's policy the guardian accepted, and when (UTC, ISO 8601). */
export interface AcceptedPolicy {
  readonly policyVersion: number;
  readonly acceptedAt: string;
}

/** The region that this installation serves, and what was accepted there and in regions before. */
export interface PrivacyConsentRecord {
  readonly installationId: string;
  readonly region: ServiceRegion;
  /** Null until the guardian has accepted the region's policy. */
  readonly accepted: AcceptedPolicy | null;
  /** One higher with every new record of the installation. */
  readonly revision: number;
  /** The region of the installation's first record. */
  readonly origin: ServiceRegion;
  readonly consents: Readonly<Partial<Record<ServiceRegion, AcceptedPolicy>>>;
}

/** Records are compared by this text: the order of the keys is part of the form. */
export function consentRecordToJson({ accepted, ...binding }: PrivacyConsentRecord): string {
  return JSON.stringify({
    schema: 2,
    installationId: binding.installationId,
    domain: binding.region,
    policyVersion: accepted?.policyVersion ?? 0,
    acceptedAt: accepted?.acceptedAt ?? null,
    revision: binding.revision,
    originDomain: binding.origin,
    consents: binding.consents,
  });
}

const count: Reader<number> = (value, path) => (value === 0 ? 0 : positiveInteger(value, path));

const utcTime: Reader<string> = (value, path) => time(value, path).toISOString();

const region = orFail(oneOf('CN', 'GLOBAL'), 'Unsupported service domain');
const acceptedPolicy = object({ policyVersion: positiveInteger, acceptedAt: utcTime });
const invalidBinding = 'Invalid installation domain binding';

const readBinding = object({
  installationId: orFail(text, invalidBinding),
  domain: region,
  policyVersion: orFail(count, invalidBinding),
  acceptedAt: optional(utcTime),
  consents: orElse(orFail(record(acceptedPolicy), 'Invalid domain consent history'), {}),
});

const readSuccession = object({ revision: orFail(count, 'Invalid domain revision'), originDomain: region });

export function parseBinding(json: string, installationId: string): PrivacyConsentRecord {
  const source: unknown = JSON.parse(json);
  const schema = isJsonObject(source) ? source.schema : undefined;
  if (schema !== 1 && schema !== 2) throw new FormatError(invalidBinding);
  const { domain, policyVersion, acceptedAt, consents, ...binding } = readBinding(source);
  if (binding.installationId !== installationId) throw new FormatError(invalidBinding);
  if (policyVersion > 0 !== (acceptedAt !== null)) throw new FormatError('Invalid domain consent record');
  Object.keys(consents).forEach((code) => region(code));
  // The first form knew neither later records nor a change of region.
  const { revision, originDomain } = schema === 1 ? { revision: 0, originDomain: domain } : readSuccession(source);
  return {
    installationId,
    region: domain,
    accepted: acceptedAt === null ? null : { policyVersion, acceptedAt },
    revision,
    origin: originDomain,
    consents,
  };
}
