import { Icon } from '../ui/icon';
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
        {[practice, typing, followAlong, audio, lookUps, wordbook].map((kind) => (
          <li key={kind.rate}>
            <span className={styles.kind}>
              <Icon name={kind.icon} size={14} />
              {kind.title(text)}
            </span>
            <span className={styles.rate}>
              <strong>{formatContributionPoints(rules[kind.rate], locale)}</strong>
              <wbr />
              <span className={styles.unit}>
                {learningLog.pointsPerUnitSuffix({ unit: kind === followAlong ? statistics.round : learningLog.actionUnit })}
              </span>
            </span>
          </li>
        ))}
      </ul>
    </div>
  );
}
