import type { ComponentProps } from 'react';
import { textsOf } from '../../l10n/use-text';
import { LetterTile } from '../../ui/letter-tile';
import type { ExerciseOption } from '../question';

const { useText } = textsOf('practice');

interface PlacedTileProps extends Omit<ComponentProps<typeof LetterTile>, 'state' | 'onClick' | 'children'> {
  readonly tile: ExerciseOption;
  /** Says what a press does. */
  readonly 'aria-label': string;
  /** Whether another one belongs here. */
  readonly wrong: boolean;
  readonly onTakeBack: () => void;
}

/** A letter or sound in its place. A press takes it back; it can also be dragged elsewhere. */
export function PlacedTile({ tile, 'aria-label': label, wrong, onTakeBack, ...rest }: PlacedTileProps) {
  const { practice } = useText();
  return (
    <LetterTile
      {...rest}
      state={wrong ? 'wrong' : 'free'}
      aria-label={wrong ? `${practice.notRight} · ${label}` : label}
      data-tile={tile.id}
      data-grip=""
      onClick={onTakeBack}
    >
      {tile.text}
    </LetterTile>
  );
}
