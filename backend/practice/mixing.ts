import { createHash } from 'node:crypto';

/** The same items in an order that gives nothing away. It depends on the seed alone, so it stays the same. */
export function mixed<T>(items: readonly T[], seed: string): T[] {
  return items
    .map((item, index) => ({ item, place: createHash('sha256').update(`${seed} ${index}`).digest('hex') }))
    .sort((a, b) => (a.place < b.place ? -1 : 1))
    .map(({ item }) => item);
}

/** Mixes until `tells` finds that the order gives nothing away. If every order does, it takes one of them. */
export function mixedUp<T>(items: readonly T[], seed: string, tells: (order: readonly T[]) => boolean): T[] {
  for (let round = 0; ; round++) {
    const order = mixed(items, `${seed} ${round}`);
    if (round === 50 || !tells(order)) return order;
  }
}
