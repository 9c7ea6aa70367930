import { AudioPlayButton } from '../../audio/audio-play-button';
import { textsOf } from '../../l10n/use-text';
import { LetterTile } from '../../ui/letter-tile';
import { useStore } from '../../ui/use-store';
import { ExerciseCard } from '../exercise-card';
import type { ExerciseTools } from '../exercise-kind';
import { ExercisePromptView } from '../exercise-prompt-view';
import { textsOfTiles, withoutTile, withTile } from '../tiles/arrangement';
import { LetterArea } from '../tiles/letter-area';
import { LetterBank } from '../tiles/letter-bank';
import { useTiles } from '../tiles/use-tiles';
import { useSubmission } from '../use-submission';
import { spelling } from './answer';
import type { SpellingQuestion } from './content';
import styles from './spelling-question.module.css';

const { useText } = textsOf('practice');

interface SpellingQuestionViewProps {
  readonly number: number;
  readonly question: SpellingQuestion;
  readonly tools: ExerciseTools;
  /** Whether a keyboard writes here first. */
  readonly begins: boolean;
}

/** A word from its letters: tapped, dragged or typed. */
export function SpellingQuestionView({ number, question, tools, begins }: SpellingQuestionViewProps) {
  const text = useText();
  const { id, tiles } = question;
  const [placed, submission] = useSubmission(tools.exercises, id, () => spelling(tiles));
  const result = useStore(submission.state, (state) => state.result);
  const { area, glide } = useTiles((tile, place) =>
    submission.edit((letters) => (place === 'bank' ? withoutTile(letters, tile) : withTile(letters, tile, Number(place)))),
  );
  const change = (next: readonly string[]) => glide(() => submission.edit(() => next));
  const letters = { tiles, placed, onChange: change };
  const word = textsOfTiles(tiles, placed)?.join('') ?? '';
  const sound = result?.correct ? tools.itemOf(word)?.pronunciationAudio : null;
  const goOn = () => {
    if (result?.correct) tools.onwardFrom(id).go();
    else void submission.goOn();
  };
  return (
    <LetterArea area={area} letters={letters} onEnter={goOn} begins={begins && id}>
      <ExerciseCard
        number={number}
        question={question}
        tools={tools}
        submission={submission}
        title={text.practice.questionWithLabel({ number, label: text.practice.moduleTitles.LETTER_SPELLING })}
        testIds={{ submit: `word-practice-submit-${id}` }}
        prompt={<ExercisePromptView question={question} tools={tools} />}
        readAnswer={(answer) => textsOfTiles(tiles, answer)?.join('') ?? null}
        afterVerdict={sound && <AudioPlayButton voice={tools.voice} audio={sound} label={word} data-testid={`sound-${id}`} />}
      >
        <ol lang="en" className={styles.word} aria-label={word || text.spelling.tapLetters}>
          {tiles.map(({ id: place }, index) => {
            const letter = tiles.find((tile) => tile.id === placed[index]);
            return (
              <li key={place} data-place={index} className={styles.place}>
                {letter && (
                  <LetterTile
                    className={styles.letter}
                    aria-label={text.spelling.takeBack({ letter: letter.text })}
                    data-tile={letter.id}
                    data-grip=""
                    data-testid={`word-spelling-selected-${id}-${letter.id}`}
                    onClick={() => change(withoutTile(placed, letter.id))}
                  >
                    {letter.text}
                  </LetterTile>
                )}
              </li>
            );
          })}
        </ol>
        <LetterBank {...letters} id={id} showHow={number === 1} letterCase="lower" />
      </ExerciseCard>
    </LetterArea>
  );
}
