/** Small text files in a directory that belongs to this installation alone. */
export interface PrivateFiles {
  read(path: string): Promise<string | null>;
  /** On disk when the promise resolves. */
  write(path: string, content: string): Promise<void>;
  /** Replaces `to` in one step: a crash leaves the old file or the new one, never half of either. */
  rename(from: string, to: string): Promise<void>;
}
