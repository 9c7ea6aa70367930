import type { ReaderModel, ReaderPage, ReaderSentence } from './reader-model';

/** A sentence that can be heard by itself: it has a place in its page's recording. */
export interface PlayableSentence {
  /** Its place among all playable sentences of the book, from 0. */
  readonly index: number;
  readonly pageIndex: number;
  readonly page: ReaderPage;
  readonly sentence: ReaderSentence;
  readonly start: number;
  readonly end: number;
}

/** Where a sentence sounds in the recording of its page; null when it can't be heard. */
function placeInRecording({ audioUrl, audioAssetRef }: ReaderPage, { start, end }: ReaderSentence) {
  const isRecorded = audioUrl !== null || audioAssetRef !== null;
  return isRecorded && start !== null && end !== null && start < end ? { start, end } : null;
}

export function isPlayableSentence(page: ReaderPage, sentence: ReaderSentence): boolean {
  return placeInRecording(page, sentence) !== null;
}

export function playableSentences({ pages }: ReaderModel): readonly PlayableSentence[] {
  return pages
    .flatMap((page, pageIndex) =>
      page.sentences.flatMap((sentence) => {
        const place = placeInRecording(page, sentence);
        return place ? [{ pageIndex, page, sentence, ...place }] : [];
      }),
    )
    .map((found, index) => ({ ...found, index }));
}

/** How long a child has to say the sentence: longer than it took to hear it. */
export function followAlongWaitDuration({ start, end }: PlayableSentence): number {
  return Math.max(3_000, 1.5 * (end - start) + 1_000);
}
