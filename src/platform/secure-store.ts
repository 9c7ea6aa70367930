/** Texts that no other program, and no script by accident, can read in clear. */
export interface SecureStore {
  read(key: string): Promise<string | null>;
  readAll(): Promise<ReadonlyMap<string, string>>;
  write(key: string, value: string): Promise<void>;
  delete(key: string): Promise<void>;
}
