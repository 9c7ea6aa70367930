import { secretNameOf } from './asset-names';
import type { Book } from './library';

const recording = (file: string): string => `assets/audio/${file}`;

/** The recording of a spoken text, when there is one. */
export function clipOf(book: Book, spoken: string): string | undefined {
  const file = book.recordings?.clips[spoken];
  return file !== undefined && book.assets.has(recording(file)) ? recording(file) : undefined;
}

/** The recording of a text that an exercise asks for. */
export function secretClipOf(book: Book, spoken: string): string | undefined {
  const assetRef = clipOf(book, spoken);
  return assetRef && secretNameOf(assetRef);
}

/** A scene in which two speakers talk, counted from 1. */
export function sceneRecordingOf(book: Book, scene: number): string | undefined {
  const assetRef = recording(`scene-${String(scene).padStart(2, '0')}.mp3`);
  return book.assets.has(assetRef) ? assetRef : undefined;
}
