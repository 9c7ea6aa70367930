import { useContext, type CSSProperties } from 'react';
import { AudioPlayButton } from '../../audio/audio-play-button';
import { textsOf } from '../../l10n/use-text';
import { useStore } from '../../ui/use-store';
import { useCurrentBook } from '../current-book';
import { ExerciseAnswer, ExerciseCard } from '../exercise-card';
import { ExercisePromptView } from '../exercise-prompt-view';
import { OnwardContext } from '../onward';
import { textsOfTiles, withoutTile, withTile } from '../tiles/arrangement';
import { LetterArea, type LetterAreaProps } from '../tiles/letter-area';
import { LetterBank } from '../tiles/letter-bank';
import { PlacedTile } from '../tiles/placed-tile';
import { SpokenLetters } from '../tiles/spoken-letters';
import { useTiles } from '../tiles/use-tiles';
import { useSubmission } from '../use-submission';
import { spelling } from './answer';
import type { SpellingQuestion } from './content';
import styles from './spelling-question.module.css';

const { useText } = textsOf('practice');

interface SpellingQuestionViewProps extends Pick<LetterAreaProps, 'hasKeys' | 'onFocus'> {
  readonly number: number;
  readonly question: SpellingQuestion;
}

/** A word from its letters: tapped, dragged or typed. */
export function SpellingQuestionView({ number, question, ...keys }: SpellingQuestionViewProps) {
  const { study, voice } = useCurrentBook();
  const onwardFrom = useContext(OnwardContext);
  const text = useText();
  const { id, tiles } = question;
  const [placed, submission] = useSubmission(id, () => spelling(tiles));
  const result = useStore(submission.state, (state) => state.result);
  const { area, glide } = useTiles((tile, place) =>
    submission.edit((letters) => (place === 'bank' ? withoutTile(letters, tile) : withTile(letters, tile, Number(place)))),
  );
  const change = (next: readonly string[]) => glide(() => submission.edit(() => next));
  const letters = { id, tiles, placed, onChange: change };
  const word = placed.map((letter) => tiles.find(({ id: tile }) => tile === letter));
  const solution = result && textsOfTiles(tiles, result.correctAnswer ?? placed);
  const asked = solution?.join('') ?? '';
  const sound = study.itemOf(asked)?.pronunciationAudio;
  const goOn = () => {
    if (result?.correct) onwardFrom(id).go();
    else void submission.submit();
  };
  return (
    <LetterArea area={area} letters={letters} onEnter={goOn} {...keys}>
      <ExerciseCard
        number={number}
        question={question}
        submission={submission}
        title={text.practice.questionWithLabel({ number, label: text.practice.moduleTitles.LETTER_SPELLING })}
      >
        <ExercisePromptView question={question} />
        <ExerciseAnswer
          submission={submission}
          submitTestId={`word-practice-submit-${id}`}
          readAnswer={(answer) => textsOfTiles(tiles, answer)?.join('') ?? null}
          afterVerdict={() => sound && <AudioPlayButton voice={voice} audio={sound} label={asked} data-testid={`sound-${id}`} />}
        >
          <SpokenLetters letters={tiles.map((_, index) => word[index]?.text)} />
          <ol className={styles.word} style={{ '--letters': tiles.length } as CSSProperties}>
            {tiles.map(({ id: place }, index) => {
              const letter = word[index];
              return (
                <li key={place} data-place={index} className={styles.place}>
                  {letter && (
                    <PlacedTile
                      tile={letter}
                      className={styles.letter}
                      aria-label={text.spelling.takeBack({ letter: letter.text })}
                      wrong={Boolean(solution && solution[index] !== letter.text)}
                      data-testid={`word-spelling-selected-${id}-${letter.id}`}
                      onTakeBack={() => change(withoutTile(placed, letter.id))}
                    />
                  )}
                </li>
              );
            })}
          </ol>
          <LetterBank letters={letters} showHow={number === 1} letterCase="lower" />
        </ExerciseAnswer>
      </ExerciseCard>
    </LetterArea>
  );
}
