import { anything, object, optional, text } from '../../base/json';
import type { HostMethod } from '../../platform/host-channels';

const key = 'played-widgets';
const installationKey = 'played-installation';

const grant = object({ grantId: text, generation: anything, expiresAt: text });
const configuration = object({ scope: text, viewerId: text, language: text, grant: optional(grant) });

/** What a phone's home screen holds: one widget, whose it is, and when it was drawn. */
interface HeldWidget extends ReturnType<typeof configuration> {
  readonly drawnAt?: string;
}

export const heldWidget = (): HeldWidget | null => JSON.parse(localStorage.getItem(key) ?? 'null') as HeldWidget | null;

const hold = (widget: HeldWidget) => localStorage.setItem(key, JSON.stringify(widget));

/** A home screen with one widget on it. */
export function playedWidgets(): Readonly<Record<string, HostMethod>> {
  return {
    available: () => true,
    status() {
      const installationId = localStorage.getItem(installationKey) ?? crypto.randomUUID();
      localStorage.setItem(installationKey, installationId);
      const held = heldWidget();
      return { installationId, scope: held?.scope, expiresAt: held?.grant?.expiresAt };
    },
    configure(argument) {
      const given = configuration(argument);
      hold({ ...given, grant: given.grant ?? heldWidget()?.grant ?? null });
    },
    refresh() {
      const held = heldWidget();
      if (held) hold({ ...held, drawnAt: new Date().toISOString() });
    },
    clear() {
      const held = heldWidget();
      localStorage.removeItem(key);
      return held?.grant;
    },
    inventory: () => ({ learning_footprint: 1 }),
  };
}
