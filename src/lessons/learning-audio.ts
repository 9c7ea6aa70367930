/*
 * Turns the recording paths in a book's study material into references that carry an id, a tap
 * event and a way to an address. learningMediaContext reads from the book's JSON whether addresses
 * have to be signed. learningAudioReader reads the book's key, revision and base address once and
 * returns the function that parsing calls for each path. Whether it was given a signer decides if
 * an address is asked for on demand or known at once.
 */
import type { AudioTapEvent } from '../audio/audio-activity';
import type { LearningAudioRef } from '../audio/learning-voice';
import { FormatError } from '../base/errors';
import { faultAt, looseText, positiveInteger, textIfAny, type JsonObject } from '../base/json';
import { isAssetRef, resolveMediaUrl } from '../books/media-reference';
import { mediaSignPathOf, type MediaContext } from '../books/media-signer';

/** Reads the path of a recording, which may be missing. `name` tells it from all others of the book. */
export type ReadLearningAudio = (
  path: unknown,
  kind: AudioTapEvent['kind'],
  ...name: readonly string[]
) => LearningAudioRef | null;

/** How the recordings of a book are signed; null for a book whose recordings lie open. */
export function learningMediaContext({ bookKey, revisionId, assetBaseUrl, mediaSignPath }: JsonObject): MediaContext | null {
  const signPath = looseText(mediaSignPath).trim();
  if (!signPath) return null;
  if (looseText(assetBaseUrl).trim()) throw new FormatError('learning 响应不能同时包含永久资源基址和媒体签发路径');
  // The path must be the one that mediaSignPathOf derives from this book's key, so a document
  // can't send signing requests to another book's path.
  if (signPath !== mediaSignPathOf(looseText(bookKey))) throw new FormatError('learning 媒体签发路径与当前绘本不一致');
  return { bookKey: looseText(bookKey), revisionId: positiveInteger(revisionId, 'revisionId'), signPath };
}

export function learningAudioReader(
  document: JsonObject,
  sign: ((assetRef: string, fresh: boolean) => Promise<string>) | null,
  reachable = (address: string): string => address,
): ReadLearningAudio {
  const bookKey = looseText(document.bookKey);
  const revisionId = positiveInteger(document.revisionId, 'revisionId');
  const base = looseText(document.assetBaseUrl);
  return (path, kind, ...name) => {
    const reference = textIfAny(path);
    if (reference === null) return null;
    // Each part is encoded before joining, so a colon inside a name can't be taken for a
    // separator: 'a:1' becomes 'a%3A1' in the id. The contentId joins the same names as they are.
    const shared = {
      id: ['fennostrada:learning', ...[bookKey, String(revisionId), ...name].map(encodeURIComponent)].join(':'),
      tapEvent: { bookKey, revisionId, contentId: name.join(':'), kind, entry: 'LEARNING' as const },
    };
    // With a signer there is no url, only an address that signs at each call. A reference of the
    // wrong form throws here instead of counting as missing.
    if (sign) {
      if (!isAssetRef(reference)) throw faultAt(name.join(':'), 'learning 音频 assetRef 格式无效');
      return { ...shared, assetPath: reference, address: (fresh) => sign(reference, fresh) };
    }
    // A reference that resolves to nothing makes the recording null, as if the book had none.
    const url = resolveMediaUrl(base, reference, reachable);
    return url === null ? null : { ...shared, assetPath: null, url, address: () => Promise.resolve(url) };
  };
}
