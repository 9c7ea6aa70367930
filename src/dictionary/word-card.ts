import type { WordbookSentence, WordbookWord } from '../words/wordbook-word';
import { shownWord } from './dictionary-entry';
import type { DictionarySearchItem } from './dictionary-service';
import type { TappedWord } from './word-lookups';

const nothing: WordbookSentence = { text: null, segments: [], translation: null, audioUrl: null, clip: null };

/** What the wordbook shows of a word that was just kept, until the service lists it. `tapped` is its place in a story. */
export function wordCard({ entry, wordbookState }: DictionarySearchItem, locale: string, tapped?: TappedWord): WordbookWord {
  const { wordKey, sourceRefId } = wordbookState;
  const definitions = entry.senses.filter(({ meaning }) => meaning);
  const book = tapped?.book;
  return {
    wordKey,
    word: shownWord(entry),
    phoneticUk: entry.phonetics.find(({ accent }) => accent === 'uk')?.ipa ?? null,
    pronunciationAudioUrl: entry.phonetics.find(({ audioUrl }) => audioUrl)?.audioUrl ?? null,
    partOfSpeech: definitions[0]?.partOfSpeech ?? null,
    meaning: definitions[0]?.meaning ?? null,
    addedAt: null,
    clientUpdatedAt: null,
    version: 0,
    sourceBookCount: book ? 1 : 0,
    sources: [
      {
        sourceType: book ? 'READER_WORD' : 'DICTIONARY',
        bookKey: book?.bookKey ?? '',
        bookTitle: '',
        revisionId: book?.revisionId ?? 0,
        sourceRefId,
        formInStory: book && tapped ? tapped.word : null,
        sentence: book && tapped ? { ...nothing, text: tapped.sentence, translation: tapped.translation || null } : nothing,
        example: nothing,
      },
    ],
    definitions,
    displayLocale: locale,
    meaningUnavailable: definitions.length === 0,
    missingDefinitionCount: entry.senses.length - definitions.length,
  };
}
