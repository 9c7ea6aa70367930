import { HostError } from '../platform/host-channels';

const signs = ['unsupported_platform', 'missingpluginexception', 'no implementation found for method'];

/** Whether this device has no secure store at all, as against one that failed. */
export function isSecureStorageUnavailableError(error: unknown): boolean {
  const details = error instanceof HostError ? [error.code, error.details] : [];
  const told = [error, ...details].map(String).join(' ').toLowerCase();
  return signs.some((sign) => told.includes(sign));
}
