import { createHash } from 'node:crypto';

export const cover = 'assets/images/cover.webp';
export const pictureOf = (page: number): string => `assets/images/page-${String(page).padStart(2, '0')}.webp`;
export const recordingOf = (page: number): string => `assets/audio/page-${String(page).padStart(2, '0')}.mp3`;

/** A second name of each recording, which doesn't tell what is spoken. */
export const secretNameOf = (assetRef: string): string =>
  `assets/audio/${createHash('sha256').update(assetRef).digest('hex').slice(0, 16)}.mp3`;
