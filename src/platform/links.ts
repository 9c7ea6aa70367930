const scriptProtocols = ['javascript:', 'data:', 'vbscript:', 'blob:', 'file:'];

/**
 * Some addresses come from the operators. None of them may run a script inside the app. Only the browser's own parser finds
 * every such address, because it ignores tabs and line ends, also within "javascript:".
 */
export const mayOpen = (address: string): boolean =>
  !URL.canParse(address) || !scriptProtocols.includes(new URL(address).protocol);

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
