import { useId } from 'react';
import { textsOf } from '../../l10n/use-text';
import type { WordLookup } from '../../lessons/word-lookup';
import { ExerciseOptionView } from '../../ui/exercise-option-view';
import { TappableEnglishText } from '../../ui/tappable-text';
import { useStore } from '../../ui/use-store';
import { useCurrentBook } from '../current-book';
import { ExerciseAnswer, ExerciseCard, type ExerciseAnswerProps } from '../exercise-card';
import { ExercisePromptView } from '../exercise-prompt-view';
import { FingerHint } from '../finger-hint';
import { languageOf } from '../language-of';
import { useSubmission } from '../use-submission';
import { choosing, formatCorrectAnswer } from './answer';
import styles from './choice-question.module.css';
import type { ChoiceQuestion } from './content';

const { useText } = textsOf('practice');

interface ChoiceQuestionViewProps extends Pick<ExerciseAnswerProps, 'afterVerdict'> {
  readonly number: number;
  readonly question: ChoiceQuestion;
  /** Stands in the card of a recording or a text. */
  readonly embedded?: boolean;
  /** Lets the words of the chosen answer be looked up, and says where they stand. */
  readonly answersAre?: NonNullable<WordLookup['context']>;
  /** Asks for a word of the book. */
  readonly ofWord?: boolean;
}

/** One of several answers: a tap chooses, another one sends. */
export function ChoiceQuestionView({
  number,
  question,
  embedded = false,
  answersAre,
  ofWord = false,
  afterVerdict,
}: ChoiceQuestionViewProps) {
  const { locale, lookUpWord } = useCurrentBook();
  const { practice } = useText();
  const { id, type, options, instruction } = question;
  const label = {
    single_choice: practice.singleChoice,
    fill_blank: practice.chooseWord,
    word_match: practice.moduleTitles.WORD_MATCH,
    story_gap: practice.moduleTitles.STORY_GAP,
  }[type];
  const name = useId();
  const [chosen, submission] = useSubmission(id, () => choosing(options));
  const { submitting, result } = useStore(submission.state);
  const verdictOn = (option: string) => {
    if (!result) return null;
    if (option === result.correctAnswer || (result.correct && option === chosen)) return 'right';
    return option === chosen ? 'wrong' : null;
  };
  const selectChoiceOption = (option: string) => submission.edit(() => option);
  return (
    <ExerciseCard
      number={number}
      question={question}
      submission={submission}
      title={practice.questionWithLabel({ number, label })}
      spoken={options.map((option) => option.text)}
      embedded={embedded}
    >
      <ExercisePromptView
        question={question}
        filling={options.find((option) => option.id === chosen)?.text}
        {...(type === 'story_gap' && { 'data-testid': `word-practice-prompt-${id}` })}
      />
      <ExerciseAnswer
        submission={submission}
        submitTestId={`${ofWord ? 'word-practice' : 'exercise'}-submit-${id}`}
        readAnswer={(answer) => formatCorrectAnswer(options, answer, ofWord)}
        afterVerdict={afterVerdict}
      >
        <fieldset className={styles.options} lang={languageOf(instruction, locale)} aria-label={instruction}>
          {options.map((option, index) => (
            <ExerciseOptionView
              key={option.id}
              name={name}
              id={option.id}
              chosen={option.id === chosen}
              verdict={verdictOn(option.id)}
              lang={languageOf(option.text, locale)}
              onChoose={submitting ? undefined : () => selectChoiceOption(option.id)}
              {...(answersAre && { label: option.text })}
              {...(ofWord && { 'data-testid': `${id}-${option.id}`, letter: 'ABCDEF'[index] })}
            >
              <span data-testid={answersAre && `exercise-option-words-${option.id}`}>
                {answersAre && option.id === chosen ? (
                  <TappableEnglishText
                    text={option.text}
                    onWord={({ text: word }) => lookUpWord({ word, sentence: option.text, translation: '', context: answersAre })}
                  />
                ) : (
                  option.text
                )}
              </span>
            </ExerciseOptionView>
          ))}
          {number === 1 && chosen === null && <FingerHint way="down" />}
        </fieldset>
      </ExerciseAnswer>
    </ExerciseCard>
  );
}
