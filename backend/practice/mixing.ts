import { createHash } from 'node:crypto';

/** The same items in an order that tells nothing and stays: it depends on the seed alone. */
export function mixed<T>(items: readonly T[], seed: string): T[] {
  return items
    .map((item, index) => ({ item, place: createHash('sha256').update(`${seed} ${index}`).digest('hex') }))
    .sort((a, b) => (a.place < b.place ? -1 : 1))
    .map(({ item }) => item);
}

/** Mixed until the order is one that `tells` nothing. Where every order tells, one of them has to do. */
export function mixedUp<T>(items: readonly T[], seed: string, tells: (order: readonly T[]) => boolean): T[] {
  for (let round = 0; ; round++) {
    const order = mixed(items, `${seed} ${round}`);
    if (round === 50 || !tells(order)) return order;
  }
}
