import { StateError } from '../base/errors';
import type { Core } from '../foundation/core';
import { logWarn } from '../foundation/logger';
import { emptyWordbook, type Wordbook } from './wordbook';
import { readCards, readWordbook, writeCards, writeWordbook } from './wordbook-record';
import type { WordbookWord } from './wordbook-word';

export const wordbookRecordKey = 'fennostrada_wordbook_v1';
const olderKeys = ['fennostrada_word_mastery_v2', 'fennostrada_learning_state_v1'];

/** Cards are spread over so many records, so that a change of one card doesn't write a thousand. */
const drawers = 64;

const keyOfDrawer = (drawer: number) => `${wordbookRecordKey}:words:${drawer}`;

/** Keeps the wordbook on the device while the app is closed. */
export class WordbookLocalStorage {
  readonly #core: Core;
  /** The cards as they were last saved. */
  #kept: readonly (readonly WordbookWord[])[] = [];

  constructor(core: Core) {
    this.#core = core;
  }

  /** A record that can't be read counts as none. */
  loadWordbookStore(): Wordbook {
    const { records, report } = this.#core;
    for (const key of olderKeys) if (records.get(key) !== undefined) void records.remove(key);
    const record = records.get(wordbookRecordKey);
    if (record === undefined) return emptyWordbook;
    try {
      this.#kept = Array.from({ length: drawers }, (_, drawer) => this.#cardsIn(keyOfDrawer(drawer)));
      // Earlier versions had them all in one record.
      return readWordbook(String(record), [...this.#cardsIn(wordbookRecordKey), ...this.#kept.flat()]);
    } catch (error) {
      report(error, 'restoring the wordbook');
      void records.remove(wordbookRecordKey);
      return emptyWordbook;
    }
  }

  /** Fails when the device didn't save all of it. */
  async writeWordbookRecord(wordbook: Wordbook): Promise<void> {
    const { records } = this.#core;
    const cards = inDrawers(wordbook.cards.values());
    const changed = cards.flatMap((drawer, index) => (isSame(drawer, this.#kept[index] ?? []) ? [] : [{ drawer, index }]));
    this.#kept = cards;
    const kept = await Promise.all([
      records.set(wordbookRecordKey, writeWordbook(wordbook)),
      ...changed.map(({ drawer, index }) => records.set(keyOfDrawer(index), writeCards(drawer))),
    ]);
    if (!kept.includes(false)) return;
    this.#kept = [];
    throw new StateError('The device did not keep the wordbook');
  }

  #cardsIn(key: string): readonly WordbookWord[] {
    const record = this.#core.records.get(key);
    if (record === undefined) return [];
    return readCards(String(record), () =>
      logWarn('WordbookDisplayCache', 'Discarded an invalid display cache; synchronization records retained'),
    );
  }
}

function inDrawers(cards: Iterable<WordbookWord>): readonly (readonly WordbookWord[])[] {
  const all: WordbookWord[][] = Array.from({ length: drawers }, () => []);
  for (const card of cards) {
    let sum = 0;
    for (const letter of card.wordKey) sum = (sum * 31 + (letter.codePointAt(0) ?? 0)) % 65_521;
    all[sum % drawers]?.push(card);
  }
  return all;
}

const isSame = (some: readonly WordbookWord[], others: readonly WordbookWord[]) =>
  some.length === others.length && some.every((card, index) => card === others[index]);
