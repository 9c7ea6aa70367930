/*
 * Fetches the transcript of a recording and checks its form before anything is shown. A response
 * for another recording, or one without utterances, fails like a malformed one.
 */
import { FormatError } from '../../base/errors';
import { filledText, list, object, oneOf, orFail, type Read } from '../../base/json';
import type { BookExercises } from '../book-exercises';

const utterance = orFail(
  object({ speaker: oneOf('narrator', 'speaker_a', 'speaker_b'), textEn: filledText, translation: filledText }),
  '听力原文句子无效',
);

export type ListeningUtterance = Read<typeof utterance>;

const transcript = orFail(object({ materialId: filledText, utterances: list(utterance) }), '听力原文数据无效');

/** What is said in a recording. The service sends it once all questions about it are answered. */
export async function fetchListeningTranscript(
  exercises: BookExercises,
  recordingId: string,
): Promise<readonly ListeningUtterance[]> {
  // The id can be an audio path, as recordingsOf falls back to it. Encoding turns "a/b" into
  // "a%2Fb", so a slash can't split the address.
  const path = `listening-materials/${encodeURIComponent(recordingId)}/transcript`;
  const { materialId, utterances } = transcript(await exercises.request(path, 'listening-transcript'));
  if (materialId !== recordingId) throw new FormatError('听力原文与当前素材版本不一致');
  // Ensures that whoever shows the transcript has at least one line.
  if (utterances.length === 0) throw new FormatError('听力原文数据无效');
  return utterances;
}
