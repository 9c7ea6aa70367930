import { FormatError } from '../base/errors';

/** The graded levels, from the first words to whole stories. */
export const fennostradaLevels = ['beginner', 'intermediate', 'advanced'] as const;

export type FennostradaLevel = (typeof fennostradaLevels)[number];

/** The same in every language. */
export const levelShortNames: Readonly<Record<FennostradaLevel, string>> = {
  beginner: 'Starters',
  intermediate: 'Movers',
  advanced: 'Flyers',
};

export function codeOfLevel(level: FennostradaLevel): string {
  return level.toUpperCase();
}

export function levelFromCode(code: string): FennostradaLevel {
  const level = fennostradaLevels.find((candidate) => codeOfLevel(candidate) === code);
  if (!level) throw new FormatError(`未知绘本等级：${code}`);
  return level;
}
