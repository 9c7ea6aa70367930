/** "01:05", or "1:00:00" from an hour on. */
export function formatTypingElapsed(milliseconds: number): string {
  const seconds = Math.floor(milliseconds / 1000);
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60];
  const [hours = 0, ...others] = parts;
  const shown = others.map((part) => String(part).padStart(2, '0'));
  return (hours > 0 ? [String(hours), ...shown] : shown).join(':');
}
