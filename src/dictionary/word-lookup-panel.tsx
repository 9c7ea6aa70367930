import { useEffect } from 'react';
import type { LearningVoice } from '../audio/learning-voice';
import { textsOf } from '../l10n/use-text';
import { IconTitledBlock } from '../lessons/titled-block';
import { Announcement } from '../ui/announcement';
import { LoadView } from '../ui/load-view';
import { EmptyStateView } from '../ui/state-views';
import { TappableEnglishText } from '../ui/tappable-text';
import { useStore } from '../ui/use-store';
import { firstSenses, groupDefinitionsByPartOfSpeech, shownSenses } from '../words/senses';
import { unquoteForComparison } from '../words/shown-translation';
import { WordPanel } from '../words/word-panel';
import type { WordbookStore } from '../words/wordbook-store';
import { entryHasContent, type DictionarySearchItem } from './dictionary-service';
import { Explanation, ExplanationToCome } from './explanation';
import { LookupCandidateList } from './lookup-candidates';
import { lookupHighlights } from './lookup-sentence';
import { LookupWordbookBar } from './lookup-wordbook-bar';
import styles from './word-lookup-panel.module.css';
import type { TappedWord, WordLookups } from './word-lookups';

const { useText } = textsOf('learning', 'dictionary');

interface WordLookupPanelProps {
  readonly lookups: WordLookups;
  readonly voice: LearningVoice;
  readonly wordbook: WordbookStore;
}

/** What a child sees after tapping a word: what it means there, how it sounds, and a button to keep it. */
export function WordLookupPanel({ lookups, voice, wordbook }: WordLookupPanelProps) {
  const { tapped, open } = useStore(lookups.state);
  useEffect(() => lookups.watchLanguage(), [lookups]);
  return tapped && <TappedWordPanel {...{ lookups, tapped, open, voice, wordbook }} />;
}

interface TappedWordPanelProps extends WordLookupPanelProps {
  readonly tapped: TappedWord;
  readonly open: boolean;
}

function TappedWordPanel({ lookups, tapped, open, voice, wordbook }: TappedWordPanelProps) {
  const text = useText();
  const { content: answer, loading } = useStore(tapped.found.state);
  const item = answer?.items.length === 1 ? answer.items[0] : undefined;
  return (
    <WordPanel
      open={open}
      onClose={() => lookups.close()}
      title={<Headword tapped={tapped} resolved={(item && answer?.resolvedHeadword) ?? ''} />}
      action={
        answer && item?.wordbookState.canAdd ? (
          <LookupWordbookBar locale={answer.displayLanguage} {...{ item, tapped, wordbook }} />
        ) : (
          loading && <span className={styles.barToCome} />
        )
      }
    >
      <div className={styles.panel} data-testid="dictionary-lookup-panel">
        <Announcement lang={answer?.displayLanguage}>{item && firstMeanings(item)}</Announcement>
        <div className={styles.explanation}>
          <LoadView loader={tapped.found} waiting={<ExplanationToCome />} title={text.dictionary.lookupUnavailable}>
            {({ items, displayLanguage }) =>
              items.length > 1 ? (
                <LookupCandidateList items={items} onChoose={(chosen) => lookups.chooseCandidate(chosen)} />
              ) : item && entryHasContent(item.entry) ? (
                <Explanation key={tapped.eventId} locale={displayLanguage} {...{ item, tapped, voice }} />
              ) : (
                <EmptyStateView icon="dictionary" message={text.dictionary.notInDictionary} />
              )
            }
          </LoadView>
        </div>
        <Context tapped={tapped} />
      </div>
    </WordPanel>
  );
}

/** What a screen reader says of the answer: its focus stands on the panel's bar while that comes. */
function firstMeanings({ entry }: DictionarySearchItem): string {
  const [group] = shownSenses(groupDefinitionsByPartOfSpeech(entry.senses), firstSenses);
  return group?.senses.map(({ meaning }) => meaning.trim()).join('；') ?? '';
}

/** The word as it was tapped and, when that is a form, the word that it comes from. */
function Headword({ tapped: { word, form }, resolved }: { readonly tapped: TappedWord; readonly resolved: string }) {
  const headword = (form?.headword ?? resolved).trim();
  return (
    <>
      <span className={styles.headword} lang="en" data-testid="dictionary-headword">
        {word}
        {headword && headword.toLowerCase() !== word.trim().toLowerCase() && (
          <span className={styles.resolved}> → {headword}</span>
        )}
      </span>
      {form?.relation && <span className={styles.relation}>{form.relation}</span>}
    </>
  );
}

/** Where it was tapped. */
function Context({ tapped }: { readonly tapped: TappedWord }) {
  const text = useText();
  const { word, sentence, translation, locale, context, readerWordId, book } = tapped;
  const usual = readerWordId === undefined ? 'learningExample' : 'storySentence';
  const shown = unquoteForComparison(sentence, translation, locale);
  return (
    <IconTitledBlock icon={book ? 'book' : 'dictionary'} title={text.dictionary.lookupContexts[context ?? usual]}>
      <div className={styles.context}>
        <p className={styles.sentence}>
          <TappableEnglishText text={sentence} highlights={lookupHighlights(sentence, word)} />
        </p>
        {shown && (
          <p className={styles.translation} lang={locale}>
            {shown}
          </p>
        )}
      </div>
    </IconTitledBlock>
  );
}
