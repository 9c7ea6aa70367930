import { ageOf } from '../base/timing';
import { serverErrorCodeOf } from '../foundation/api-errors';
import { isSameRevision, type ContentIdentity } from './content-identity';

/** While a service is renewed, it may give the old edition and the new one in turns. A book follows it once in this time. */
const calm = 60_000;

/** Whether the service refuses a question because the book has a newer edition than the one that the question is about. */
export const isEditionRefused = (error: unknown): boolean => serverErrorCodeOf(error) === 'PUBLICATION_REVISION_CHANGED';

/** Knows which edition of each book is open, and leads on to a new one: then everything of the book is loaded again. */
export class OpenEditions {
  readonly #identities = new Map<string, ContentIdentity>();
  readonly #turns = new Map<string, { readonly count: number; readonly at: number }>();
  readonly #turned: () => void;

  constructor(turned: () => void) {
    this.#turned = turned;
  }

  /** Null before the first document of the book has come. */
  find(bookKey: string): ContentIdentity | null {
    return this.#identities.get(bookKey) ?? null;
  }

  /** Another number than before means that what was loaded of the book is out of date. */
  turnOf(bookKey: string): number {
    return this.#turns.get(bookKey)?.count ?? 0;
  }

  /** For each document that arrives. Those that came before it follow to its edition. */
  open(identity: ContentIdentity): void {
    const known = this.find(identity.bookKey);
    this.#identities.set(identity.bookKey, identity);
    if (known && !isSameRevision(known, identity)) this.follow(identity.bookKey);
  }

  /** For a service that has refused a question about the open edition. */
  follow(bookKey: string): void {
    const { count, at } = this.#turns.get(bookKey) ?? { count: 0, at: -Infinity };
    if (ageOf(at) < calm) return;
    this.#turns.set(bookKey, { count: count + 1, at: Date.now() });
    this.#turned();
  }
}
