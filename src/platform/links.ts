export interface Links {
  /** Opens an address outside the app; false when nothing could open it. */
  readonly openExternally: (address: string) => Promise<boolean>;
  /** The link that started the app, if one did. */
  initial(): Promise<string | null>;
  /** Links that arrive while the app runs. Returns the function that ends the subscription. */
  subscribe(listener: (link: string) => void): () => void;
  /** Asks the host to close the app; some hosts can't. */
  readonly closeApp: () => void;
}
