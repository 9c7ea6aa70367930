/**
 * Files of the user who is signed in: copies of what can be fetched again, and what couldn't be sent yet. A device may clear
 * them at any time.
 */
export interface UserFiles {
  /** All of them, or those that were written before a moment. */
  names(writtenBefore?: number): Promise<readonly string[]>;
  read(name: string): Promise<ArrayBuffer | null>;
  write(name: string, content: ArrayBuffer): Promise<void>;
  delete(names: readonly string[]): Promise<void>;
  /** Deletes all but those whose names begin in one of these ways. */
  clear(except?: readonly string[]): Promise<void>;
}
