import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Notice } from '../ui/notice';
import { useCurrentBook } from './current-book';
import type { LearningUiError } from './submission';

const { useText } = textsOf('practice');

const outdated: ReadonlySet<LearningUiError> = new Set([
  'practiceVersionChanged',
  'phoneticVersionChanged',
  'typingVersionChanged',
  'listeningVersionChanged',
]);

/** Why there is nothing to see. When the book has changed, one press fetches it again. */
export function ExerciseNotice({ notice }: { readonly notice: LearningUiError }) {
  const { study } = useCurrentBook();
  const { practice, shell } = useText();
  const reopen = outdated.has(notice) && (
    <Button kind="text" size="small" onClick={() => study.reopen()}>
      {practice.continuePractice}
    </Button>
  );
  const failed = notice !== 'noVerdictYet';
  return (
    <Notice tone={failed ? 'error' : 'plain'} icon={failed ? 'warning' : 'info'} action={reopen}>
      {notice === 'readOnly' ? shell.readOnlyMode : practice.notices[notice]}
    </Notice>
  );
}
