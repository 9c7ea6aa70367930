import { Icon } from '../ui/icon';
import { SpokenOnly } from '../ui/spoken-only';
import { contributionKinds } from './contribution-kinds';
import styles from './contribution-rules-panel.module.css';
import { formatContributionPoints, useText } from './formats';
import type { ContributionRules } from './snapshot';

const { practice, typing, followAlong, audio, lookUps, wordbook } = contributionKinds;

/** What one thing of each kind earns. */
export function ContributionRulesPanel({ rules }: { readonly rules: ContributionRules }) {
  const text = useText();
  const { learningLog, statistics, locale } = text;
  return (
    <div className={styles.panel} data-testid="statistics-contribution-rules">
      <ul className={styles.rates}>
        {[practice, typing, followAlong, audio, lookUps, wordbook].map((kind) => {
          const category = kind.title(text);
          const points = formatContributionPoints(rules[kind.rate], locale);
          const unit = kind === followAlong ? statistics.round : learningLog.actionUnit;
          return (
            <li key={kind.rate}>
              <SpokenOnly>{learningLog.pointRuleSpoken({ category, points, unit })}</SpokenOnly>
              <span aria-hidden="true" className={styles.kind}>
                <Icon name={kind.icon} size={14} />
                {category}
              </span>
              <span aria-hidden="true" className={styles.rate}>
                <strong>{points}</strong>
                <wbr />
                <span className={styles.unit}>{learningLog.pointsPerUnitSuffix({ points, unit })}</span>
              </span>
            </li>
          );
        })}
      </ul>
    </div>
  );
}
