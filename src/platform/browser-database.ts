/** The one database in which a browser keeps this app's records. */
const stores = ['preferences', 'secure', 'files', 'keys'] as const;

export type BrowserStore = (typeof stores)[number];

export class BrowserDatabase {
  #opening: Promise<IDBDatabase> | undefined;
  readonly #name: string;

  constructor(name: string) {
    this.#name = name;
  }

  /** Runs `work` in one transaction: everything in it is kept, or nothing. */
  async transact<T>(
    store: BrowserStore,
    mode: IDBTransactionMode,
    work: (objects: IDBObjectStore) => IDBRequest<T> | void,
  ): Promise<T | undefined> {
    const database = await this.#open();
    return new Promise((resolve, reject) => {
      const transaction = database.transaction(store, mode, { durability: mode === 'readwrite' ? 'strict' : 'default' });
      const request = work(transaction.objectStore(store));
      transaction.oncomplete = () => resolve(request ? request.result : undefined);
      transaction.onabort = () => reject(transaction.error ?? new DOMException('The record was not stored', 'AbortError'));
    });
  }

  async entries<T>(store: BrowserStore): Promise<Map<string, T>> {
    const found = new Map<string, T>();
    let keys: IDBRequest<IDBValidKey[]> | undefined;
    const values = await this.transact<T[]>(store, 'readonly', (objects) => {
      keys = objects.getAllKeys();
      return objects.getAll();
    });
    keys?.result.forEach((key, index) => found.set(`${key as string}`, values?.[index] as T));
    return found;
  }

  #open(): Promise<IDBDatabase> {
    this.#opening ??= new Promise<IDBDatabase>((resolve, reject) => {
      const request = indexedDB.open(this.#name, 1);
      request.onupgradeneeded = () => stores.forEach((store) => request.result.createObjectStore(store));
      request.onerror = () => reject(request.error ?? new DOMException('Storage is unavailable'));
      request.onsuccess = () => {
        const database = request.result;
        // Browsers close a database of their own accord, for example when its data is cleared.
        database.onclose = () => (this.#opening = undefined);
        resolve(database);
      };
    }).catch((error: unknown) => {
      this.#opening = undefined;
      throw error;
    });
    return this.#opening;
  }
}
