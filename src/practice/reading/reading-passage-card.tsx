import { useEffect, useRef, useState } from 'react';
import { textsOf } from '../../l10n/use-text';
import { Button } from '../../ui/button';
import { Card } from '../../ui/card';
import { Notice } from '../../ui/notice';
import { smoothly } from '../../ui/smoothly';
import { ChoiceQuestionView } from '../choice/choice-question';
import { useCurrentBook } from '../current-book';
import { useAfterAnswers } from '../use-after-answers';
import type { ReadingPassageGroup } from './content';
import { PassageText } from './passage-text';
import styles from './reading-passage-card.module.css';
import { fetchReadingReview } from './review';

const { useText } = textsOf('reader');

interface ReadingPassageCardProps {
  readonly passage: ReadingPassageGroup;
  /** The questions about all passages, because the translation is sent for the whole story at once. */
  readonly asked: ReadingPassageGroup['questions'];
  /** When there are several. */
  readonly title: string | null;
}

/** A part of the story and its questions. Once they are answered, it shows what it says and where each answer stands. */
export function ReadingPassageCard({ passage, asked, title }: ReadingPassageCardProps) {
  const { study, exercises } = useCurrentBook();
  const { reader } = useText();
  const { paragraphs, questions } = passage;
  const name = `reading-translation ${exercises.revisionId} ${questions[0]?.id}`;
  const review = useAfterAnswers(questions, () => fetchReadingReview(exercises, passage, asked), study.opened.has(name));
  const { remaining, loading, failure, shown, show, hide } = review;
  // A new object for each press, so that a second press of the same button counts, too.
  const [wanted, setWanted] = useState<{ readonly question: string | null } | null>(null);
  const text = useRef<HTMLDivElement>(null);
  const applyReadingReview = (question: string | null) => {
    setWanted({ question });
    study.opened.add(name);
    show();
  };
  const hideReadingTranslation = () => {
    study.opened.delete(name);
    hide();
  };
  const isShown = shown !== null;
  useEffect(() => {
    if (!isShown || !wanted) return;
    const proof = wanted.question && text.current?.querySelector('[data-proof]');
    (proof || text.current)?.scrollIntoView({ behavior: smoothly() });
  }, [isShown, wanted]);
  return (
    <Card className={styles.card}>
      {title && <h2>{title}</h2>}
      <div ref={text} className={styles.text}>
        {shown && (
          <Button kind="text" size="small" icon="eye-off" data-testid="reading-hide-translation" onClick={hideReadingTranslation}>
            {reader.hideTranslation}
          </Button>
        )}
        <PassageText
          paragraphs={paragraphs}
          translations={shown?.translations ?? null}
          proofs={(wanted?.question && shown?.evidence.get(wanted.question)) || []}
        />
      </div>
      {questions.map((question, index) => (
        <ChoiceQuestionView
          key={question.id}
          number={index + 1}
          question={question}
          embedded
          afterVerdict={() =>
            remaining === 0 && (
              <Button kind="text" icon="search" onClick={() => applyReadingReview(question.id)}>
                {reader.showEvidence}
              </Button>
            )
          }
        />
      ))}
      {remaining > 0 && <Notice icon="lock">{reader.answerToUnlockTranslation({ count: remaining })}</Notice>}
      {remaining === 0 && !shown && (
        <Button
          kind="tonal"
          tone="secondary"
          icon="globe"
          wide
          busy={loading}
          data-testid="reading-show-translation"
          onClick={() => applyReadingReview(null)}
        >
          {reader.showFullTranslation}
        </Button>
      )}
      {failure !== null && (
        <Notice tone="error" icon="warning">
          {reader.loadTranslationFailed}
        </Notice>
      )}
    </Card>
  );
}
