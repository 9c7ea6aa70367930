import { useEffect, useState } from 'react';
import { textsOf } from '../../l10n/use-text';
import { Button } from '../../ui/button';
import { ExerciseCard } from '../exercise-card';
import type { ExercisePageProps } from '../exercise-kind';
import { Prompt } from '../prompt';
import { textsOfTiles } from '../tiles/arrangement';
import { LetterBank, onLetterKey } from '../tiles/letter-bank';
import { useTiles } from '../tiles/use-tiles';
import { useSubmissions } from '../use-submission';
import { crossing, openTiles } from './answer';
import { WordCrossBoard } from './board-view';
import type { WordCross } from './content';
import styles from './word-cross-page.module.css';

const { useText } = textsOf('practice');

/** A crossword, one word after the other: what is solved helps with the next. */
export function WordCrossPage({ content, ...tools }: ExercisePageProps<WordCross>) {
  const { spelling } = useText();
  const { words } = content;
  const [states, submissions] = useSubmissions(tools.exercises, words, crossing);
  const solved = states.map(({ result }) => result?.correct === true);
  const [current, setCurrent] = useState(() => (solved.includes(false) ? solved.indexOf(false) : words.length - 1));
  const complete = !solved.includes(false);
  const word = words[current];
  const submission = submissions[current];
  const { area, glide } = useTiles((tile, place) => {
    submission?.edit((entered) => (place === 'bank' ? entered : [...entered, tile]));
  });
  // For whoever has a keyboard: letters can be typed at once, and after each word.
  const { ref } = area;
  useEffect(() => ref.current?.focus({ preventScroll: true }), [ref, current]);

  if (!word || !submission) return null;
  const letters = {
    tiles: openTiles(word),
    placed: states[current]?.answer ?? [],
    onChange: (placed: readonly string[]) => glide(() => submission.edit(() => placed)),
  };
  const startAgain = () => {
    for (const each of submissions) each.startAgain();
    setCurrent(0);
  };
  const goOn = () => (complete ? startAgain() : setCurrent(current + 1));
  return (
    // oxlint-disable-next-line jsx-a11y/no-static-element-interactions -- keys pressed on the letters inside
    <div
      {...area}
      className={styles.area}
      tabIndex={-1}
      onKeyDown={(event) => onLetterKey(event, letters, () => (solved[current] ? goOn() : void submission.submit()))}
    >
      <ExerciseCard
        number={current + 1}
        question={word}
        tools={tools}
        submission={submission}
        name="word-cross"
        title={complete ? spelling.allWordsComplete : spelling.wordOfTotal({ current: current + 1, total: words.length })}
        board={<WordCrossBoard cross={content} current={current} entered={(index) => states[index]?.answer ?? []} />}
        prompt={<Prompt question={word} tools={tools} />}
        readAnswer={(answer) => textsOfTiles(word.tiles, answer)?.join('').toUpperCase() ?? null}
        onward={
          <Button size="child" wide {...(complete ? { icon: 'replay' } : { endIcon: 'next' })} onClick={goOn}>
            {complete ? spelling.startAgain : spelling.nextWord}
          </Button>
        }
      >
        <LetterBank {...letters} id={word.id} showHow={current === 0} />
      </ExerciseCard>
    </div>
  );
}
