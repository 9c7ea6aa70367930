/** Calls to the program that hosts the app (a browser, a phone's shell). */
export interface HostChannels {
  /** Rejects with `MissingHostError` when this host has no such channel or method. */
  invoke(channel: string, method: string, argument?: unknown): Promise<unknown>;
}

export class MissingHostError extends Error {
  constructor(channel: string, method: string) {
    super(`No implementation found for method ${method} on channel ${channel}`);
    this.name = 'MissingPluginException';
  }
}

/** A host that has the method and answers with a failure. */
export class HostError extends Error {
  readonly code: string;
  readonly details: unknown;

  constructor(code: string, message = '', details?: unknown) {
    super(message);
    this.name = 'PlatformException';
    this.code = code;
    this.details = details;
  }
}

export type HostMethod = (argument: unknown) => unknown;

/** Channels answered by functions: `{ 'channel/name': { method: (argument) => answer } }`. */
export function scriptedHostChannels(channels: Readonly<Record<string, Readonly<Record<string, HostMethod>>>>): HostChannels {
  return {
    async invoke(channel, method, argument) {
      const answer = channels[channel]?.[method];
      if (!answer) throw new MissingHostError(channel, method);
      return answer(argument);
    },
  };
}
