import type { ReactNode } from 'react';
import { textsOf } from '../l10n/use-text';
import { Card } from '../ui/card';
import type { IconName } from '../ui/icon';
import { IconLabel } from '../ui/icon-label';
import { PageFrame } from '../ui/page-frame';
import styles from './learning-widgets-guide-page.module.css';

const { useText } = textsOf('account');

/** How to bring the child's progress to the home screen. */
export function LearningWidgetsGuidePage() {
  const { widget: text } = useText();
  return (
    <PageFrame title={text.guideTitle}>
      <LearningWidgetsGuideCard icon="statistics" title={text.learningFootprint}>
        <p>{text.homeScreenNote}</p>
      </LearningWidgetsGuideCard>
      <LearningWidgetsGuideCard icon="plus" title={text.howToAdd}>
        <p>{text.howToAddNote}</p>
      </LearningWidgetsGuideCard>
      <LearningWidgetsGuideCard icon="people" title={text.chooseUser}>
        <p>{text.whoseFootprintNote}</p>
        <p>{text.chooseUserNote}</p>
      </LearningWidgetsGuideCard>
      <p className={styles.note}>{text.updatesNote}</p>
    </PageFrame>
  );
}

function LearningWidgetsGuideCard({
  icon,
  title,
  children,
}: {
  readonly icon: IconName;
  readonly title: string;
  readonly children: ReactNode;
}) {
  return (
    <Card className={styles.card}>
      <IconLabel as="h2" icon={icon}>
        {title}
      </IconLabel>
      {children}
    </Card>
  );
}
