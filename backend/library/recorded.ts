import { secretNameOf } from './asset-names';
import type { Written } from './library';

const recording = (file: string): string => `assets/audio/${file}`;

/** The recording of a spoken text, when there is one. Told without the files: those of earlier editions are gone. */
export function clipOf({ recordings }: Written, spoken: string): string | undefined {
  const file = recordings?.clips[spoken];
  return file && recording(file);
}

/** The recording of a text that an exercise asks for. */
export function secretClipOf(book: Written, spoken: string): string | undefined {
  const assetRef = clipOf(book, spoken);
  return assetRef && secretNameOf(assetRef);
}

/** A scene in which two speakers talk, counted from 1. */
export const sceneRecordingOf = ({ recordings }: Written, scene: number): string | undefined =>
  recordings && recording(`scene-${String(scene).padStart(2, '0')}.mp3`);
