/*
 * Lets a child open the text of a recording after its questions are answered. TranscriptView has
 * three stages: a locked notice while questions remain, a button that fetches and shows the text,
 * and the lines themselves. Loading, failure and the shown text come from useAfterAnswers.
 * Utterances only draws what was fetched, with words to tap for a look-up and translations that
 * can be switched on.
 */
import { useEffect, useState } from 'react';
import { StaleContentException } from '../../books/content-locale-preference';
import { ApiRequestError } from '../../foundation/api';
import { textsOf } from '../../l10n/use-text';
import { Button } from '../../ui/button';
import { Notice } from '../../ui/notice';
import { SpokenOnly } from '../../ui/spoken-only';
import { TappableSentenceText } from '../../ui/tappable-text';
import { unquoteForComparison } from '../../words/shown-translation';
import { useCurrentBook } from '../current-book';
import { ExerciseNotice } from '../exercise-notice';
import type { LearningUiError } from '../submission';
import { useAfterAnswers } from '../use-after-answers';
import type { ListeningMaterialGroup } from './content';
import { fetchListeningTranscript, type ListeningUtterance } from './transcript';
import styles from './transcript-view.module.css';

const { useText } = textsOf('practice', 'reader');

interface TranscriptViewProps {
  readonly recording: ListeningMaterialGroup;
}

/** What was said in a recording. A child can read it once all questions about it are answered. */
export function TranscriptView({ recording: { id, asked } }: TranscriptViewProps) {
  const { exercises } = useCurrentBook();
  const { listening } = useText();
  // Waits for asked and not for questions: the same recording can have questions in other
  // listening sections, and the transcript is given only when those are answered, too.
  const transcript = useAfterAnswers(asked, () => fetchListeningTranscript(exercises, id));
  const { remaining, loading, failure, shown, show, hide } = transcript;
  // A child who comes back to this page listens again before reading.
  useEffect(() => hide, [hide]);
  // Stands after the hooks, because React needs the same hooks to run in every render, locked or
  // not.
  if (remaining > 0) return <Notice icon="lock">{listening.answerToViewTranscript({ count: remaining })}</Notice>;
  return (
    <div className={styles.transcript}>
      <Button
        kind="tonal"
        tone="secondary"
        icon={shown ? 'eye-off' : 'document'}
        wide
        busy={loading}
        aria-expanded={shown !== null}
        data-testid={`listening-transcript-${id}`}
        onClick={shown ? hide : show}
      >
        {loading ? listening.loadingTranscript : shown ? listening.hideTranscript : listening.viewTranscript}
      </Button>
      {failure !== null && <ExerciseNotice notice={noticeFor(failure)} />}
      {shown && <Utterances id={id} utterances={shown} />}
    </div>
  );
}

/**
 * Picks the message by the status of the response. A 404 means there is no transcript, a 409 that
 * the content has changed, and a 500 ends in the general message. Failures that aren't an
 * ApiRequestError have no status here.
 */
function noticeFor(failure: unknown): LearningUiError {
  const status = failure instanceof ApiRequestError ? failure.status : null;
  if (status === 404) return 'listeningTranscriptMissing';
  // Outdated content can show itself in two ways, by the status or by an exception of its own, and
  // a child reads the same message for both.
  const outdated = status === 409 || failure instanceof StaleContentException;
  return outdated ? 'listeningVersionChanged' : 'listeningTranscriptFailed';
}

interface UtterancesProps {
  readonly id: string;
  readonly utterances: readonly ListeningUtterance[];
}

/**
 * The keys are the speakers that the format in transcript.ts allows, so a new one there needs a
 * line here. The narrator has null and therefore gets no label.
 */
const speakers = { narrator: null, speaker_a: 'A', speaker_b: 'B' };

function Utterances({ id, utterances }: UtterancesProps) {
  const { locale, lookUpWord } = useCurrentBook();
  const { listening, reader } = useText();
  // One switch for all lines. Utterances exists only while the transcript is shown, so hiding the
  // text and opening it again starts without translations.
  const [translated, setTranslated] = useState(false);
  // A line can end up without a translation. The look-up then gets an empty text, nothing is shown
  // below the line, and the button for translations is left out if no line has one.
  const lines = utterances.map((utterance) => ({
    ...utterance,
    translation: unquoteForComparison(utterance.textEn, utterance.translation, locale),
  }));
  return (
    <div className={styles.utterances}>
      {lines.map(({ speaker, textEn, translation }, index) => (
        // oxlint-disable-next-line react/no-array-index-key -- what was said stays as it is
        <p key={index} className={styles.utterance} data-speaker={speaker}>
          {speakers[speaker] && (
            <strong className={styles.speaker}>
              {speakers[speaker]}
              <SpokenOnly>: </SpokenOnly>
            </strong>
          )}
          <span className={styles.line} data-testid={`listening-transcript-${id}-utterance-${index}`}>
            <TappableSentenceText
              text={textEn}
              onWord={(word) =>
                lookUpWord({ word, sentence: textEn, translation: translation ?? '', context: 'listeningTranscript' })
              }
            />
            {translated && translation && (
              <span lang={locale} className={styles.translation}>
                {translation}
              </span>
            )}
          </span>
        </p>
      ))}
      {lines.some(({ translation }) => translation) && (
        <Button kind="text" size="small" icon="globe" aria-pressed={translated} onClick={() => setTranslated(!translated)}>
          {translated ? reader.hideTranslation : listening.showTranslation}
        </Button>
      )}
    </div>
  );
}
