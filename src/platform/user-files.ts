/** Files of the user who is signed in, such as copies of what can be fetched again. A device may clear them at any time. */
export interface UserFiles {
  /** All of them, or those that were written before a moment. */
  names(writtenBefore?: number): Promise<readonly string[]>;
  read(name: string): Promise<ArrayBuffer | null>;
  write(name: string, content: ArrayBuffer): Promise<void>;
  delete(names: readonly string[]): Promise<void>;
  clear(): Promise<void>;
}
