import { useState } from 'react';
import { textsOf } from '../../l10n/use-text';
import { useStore } from '../../ui/use-store';
import { ExerciseCard } from '../exercise-card';
import type { ExercisePageProps } from '../exercise-kind';
import { ExercisePromptView } from '../exercise-prompt-view';
import type { Submission } from '../submission';
import { textsOfTiles } from '../tiles/arrangement';
import { LetterArea } from '../tiles/letter-area';
import { LetterBank } from '../tiles/letter-bank';
import { useTiles } from '../tiles/use-tiles';
import { useSubmissions } from '../use-submission';
import { crossing, wordCrossTileBank } from './answer';
import { WordCrossBoard } from './board-view';
import type { WordCrossPackage } from './content';

const { useText } = textsOf('practice');

/** A crossword, one word after the other: what is solved helps with the next. */
export function WordCrossView({ content, ...tools }: ExercisePageProps<WordCrossPackage>) {
  const { spelling } = useText();
  const { words } = content;
  const [states, submissions] = useSubmissions(tools.exercises, words, crossing);
  const solved = states.map(({ result }) => result?.correct === true);
  // The history may arrive later than the crossword. The child then goes on where it was.
  const known = useStore(tools.exercises.history.state, ({ content: history }) => history !== null);
  const [place, setPlace] = useState({ known, current: firstOpen(submissions) });
  if (place.known !== known) setPlace({ known, current: firstOpen(submissions) });
  const { current } = place;
  const setCurrent = (next: number) => setPlace({ known, current: next });
  const isWordCrossComplete = !solved.includes(false);
  const word = words[current];
  const submission = submissions[current];
  const { area, glide } = useTiles((tile, place) => {
    submission?.edit((entered) => (place === 'bank' ? entered : [...entered, tile]));
  });

  if (!word || !submission) return null;
  const letters = {
    tiles: wordCrossTileBank(word),
    placed: states[current]?.answer ?? [],
    onChange: (placed: readonly string[]) => glide(() => submission.edit(() => placed)),
  };
  const restartWordCross = () => {
    for (const each of submissions) each.startAgain();
    setCurrent(0);
  };
  const goToNextWordCrossSlot = () => setCurrent(current + 1);
  const goOn = isWordCrossComplete ? restartWordCross : goToNextWordCrossSlot;
  return (
    <LetterArea
      area={area}
      letters={letters}
      onEnter={() => (solved[current] ? goOn() : void submission.goOn())}
      begins={word.id}
    >
      <ExerciseCard
        number={current + 1}
        question={word}
        tools={tools}
        submission={submission}
        testIds={{ submit: `word-cross-submit-${word.id}` }}
        title={
          isWordCrossComplete ? spelling.allWordsComplete : spelling.wordOfTotal({ current: current + 1, total: words.length })
        }
        board={<WordCrossBoard cross={content} current={current} entered={(index) => states[index]?.answer ?? []} />}
        prompt={<ExercisePromptView question={word} tools={tools} />}
        readAnswer={(answer) => textsOfTiles(word.tiles, answer)?.join('').toUpperCase() ?? null}
        onward={isWordCrossComplete ? undefined : { label: spelling.nextWord, icon: 'next', go: goToNextWordCrossSlot }}
        again={isWordCrossComplete ? { label: spelling.startAgain, icon: 'replay', go: restartWordCross } : null}
      >
        <LetterBank {...letters} id={word.id} showHow={current === 0} letterCase="upper" />
      </ExerciseCard>
    </LetterArea>
  );
}

/** The first word that isn't solved; the last one when all are. */
function firstOpen(submissions: readonly Submission<readonly string[]>[]): number {
  const open = submissions.findIndex(({ state }) => !state.get().result?.correct);
  return open === -1 ? submissions.length - 1 : open;
}
