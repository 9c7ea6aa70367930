import { ArgumentError } from '../base/errors';

/** What is played. Its signed address changes with time, its name stays. */
export interface AppAudioSource {
  /** A logical name that may stand in a log line. */
  readonly sourceId: string;
  /** Never logged: it may hold a signature. */
  readonly runtimeUrl: string;
}

// oxlint-disable-next-line no-control-regex -- control characters are what is looked for
const controlCharacter = /[\u0000-\u001f\u007f]/;

function checked(argument: string, value: string): string {
  const trimmed = value.trim();
  if (trimmed === '') throw new ArgumentError(argument, 'must not be empty', value);
  if (controlCharacter.test(trimmed)) throw new ArgumentError(argument, 'must not contain control characters', value);
  return trimmed;
}

export function createAppAudioSource(runtimeUrl: string, sourceId: string): AppAudioSource {
  const id = checked('sourceId', sourceId);
  if (/[?#]|^https?:/i.test(id)) {
    throw new ArgumentError('sourceId', 'must be a non-secret logical ID, not a runtime URL', sourceId);
  }
  return { sourceId: id, runtimeUrl: checked('runtimeUrl', runtimeUrl) };
}

export function isSameAudioSource(one: AppAudioSource | null, other: AppAudioSource | null): boolean {
  return one === other || (one?.sourceId === other?.sourceId && one?.runtimeUrl === other?.runtimeUrl);
}
