/** Whether the days of statistics can be counted by this zone: UTC or a place, known to the device's own time-zone data. */
export function isStatisticsTimeZone(name: string): boolean {
  if (name.length > 64 || name.startsWith('SystemV/') || (name !== 'UTC' && !name.includes('/'))) return false;
  try {
    return Boolean(new Intl.DateTimeFormat('en', { timeZone: name }));
  } catch {
    return false;
  }
}
