/*
 * Draws the meanings of a word by part of speech, as a panel whose long entries open and close and
 * as a short summary for a card. The panel keeps no state: the parent passes `shown`, a tap hands
 * a whole new value to `onShow`, and `shownSenses` cuts the groups by it on the next render. Both
 * views take the number of meanings shown at first from `sensesAtFirst`.
 */
import { textsOf } from '../l10n/use-text';
import { Button } from '../ui/button';
import styles from './dictionary-panel-block.module.css';
import type { PartOfSpeech } from './part-of-speech';
import { groupsAtFirst, sensesAtFirst, shownSenses, type DictionarySectionModel, type SensesShown } from './senses';

const { useText } = textsOf('dictionary');

interface DictionaryPanelBlockProps {
  readonly groups: readonly DictionarySectionModel[];
  /** The language of the meanings. */
  readonly locale: string;
  readonly shown: SensesShown;
  readonly onShow: (shown: SensesShown) => void;
  readonly testIds: {
    /** The part of speech follows. */
    readonly tag: string;
    /**
     * A prefix like `tag`; `allGroups` is used whole, since there is one such button.
     */
    readonly toggle: string;
    readonly allGroups: string;
  };
}

/** The meanings of a word by part of speech. Long entries begin short. */
export function DictionaryPanelBlock({ groups, locale, shown, onShow, testIds }: DictionaryPanelBlockProps) {
  const text = useText();
  const { open, allGroups } = shown;
  if (groups.length === 0) return <p className={styles.none}>{text.dictionary.noDefinitions}</p>;
  // Builds a new list and spreads `shown`, so the other open groups and `allGroups` stay as they
  // are.
  const toggle = (key: PartOfSpeech) =>
    onShow({ ...shown, open: open.includes(key) ? open.filter((other) => other !== key) : [...open, key] });
  return (
    <div className={styles.groups}>
      {shownSenses(groups, shown).map(({ partOfSpeech, senses }, index) => {
        // `senses` is already cut here, so the full length comes from `groups`. The index fits
        // because `shownSenses` cuts only from the end. With five noun meanings, a closed group
        // lists two, `count` is 5 and the button appears.
        const count = groups[index]?.senses.length ?? 0;
        const name = { partOfSpeech: text.dictionary.partsOfSpeech[partOfSpeech] };
        const isOpen = open.includes(partOfSpeech);
        return (
          <div key={partOfSpeech} className={styles.group}>
            <PartOfSpeechTag partOfSpeech={partOfSpeech} data-testid={testIds.tag + partOfSpeech} />
            <ol className={styles.senses} lang={locale}>
              {senses.map(({ meaning }) => (
                <li key={meaning}>{meaning.trim()}</li>
              ))}
            </ol>
            {count > sensesAtFirst && (
              <MoreButton isOpen={isOpen} onClick={() => toggle(partOfSpeech)} data-testid={testIds.toggle + partOfSpeech}>
                {isOpen ? text.dictionary.showFewerDefinitions(name) : text.dictionary.showAllDefinitions({ ...name, count })}
              </MoreButton>
            )}
          </div>
        );
      })}
      {groups.length > groupsAtFirst && (
        <MoreButton
          isOpen={allGroups}
          onClick={() => onShow({ ...shown, allGroups: !allGroups })}
          data-testid={testIds.allGroups}
        >
          {allGroups ? text.dictionary.showFewerPartsOfSpeech : text.dictionary.showAllPartsOfSpeech({ count: groups.length })}
        </MoreButton>
      )}
    </div>
  );
}

interface MoreButtonProps {
  readonly isOpen: boolean;
  readonly onClick: () => void;
  readonly children: string;
  readonly 'data-testid': string;
}

/**
 * `isOpen` is taken out and becomes the icon and `aria-expanded`; the label, handler and test id
 * reach `Button` through `rest`.
 */
function MoreButton({ isOpen, ...rest }: MoreButtonProps) {
  return <Button kind="text" size="small" icon={isOpen ? 'chevron-up' : 'chevron-down'} aria-expanded={isOpen} {...rest} />;
}

interface PartOfSpeechTagProps {
  readonly partOfSpeech: PartOfSpeech;
  readonly 'data-testid'?: string;
}

export function PartOfSpeechTag({ partOfSpeech, ...rest }: PartOfSpeechTagProps) {
  const text = useText();
  return (
    <span {...rest} className={styles.tag}>
      {text.dictionary.partsOfSpeech[partOfSpeech]}
    </span>
  );
}

interface DictionaryGroupBlockProps {
  readonly groups: readonly DictionarySectionModel[];
  readonly locale: string;
}

/** The first meanings in a few lines, for a card among others. */
export function DictionaryGroupBlock({ groups, locale }: DictionaryGroupBlockProps) {
  // Takes two groups, fewer than the panel's three, and gives no hint of further ones. Within a
  // group the rest is counted: five meanings show two and "+3". No groups render nothing.
  return groups.slice(0, 2).map(({ partOfSpeech, senses }) => (
    <div key={partOfSpeech} className={styles.summary}>
      <PartOfSpeechTag partOfSpeech={partOfSpeech} />
      <span className={styles.firstSenses} lang={locale}>
        {senses
          .slice(0, sensesAtFirst)
          .map(({ meaning }) => meaning.trim())
          .join('；')}
      </span>
      {senses.length > sensesAtFirst && <span className={styles.rest}>+{senses.length - sensesAtFirst}</span>}
    </div>
  ));
}
