import { useEffect, useState, type ReactNode } from 'react';
import { Loader } from '../base/loader';
import { MorePages } from '../base/more-pages';
import { delay } from '../base/timing';
import { ApiRequestError } from '../foundation/api';
import { AskView, useAsk } from './ask';
import { BadgeCountChip, BadgeDot } from './badge';
import { BadgeStamp } from './badge-stamp';
import { BottomSheet } from './bottom-sheet';
import { BrandHeader, BrandIcon } from './brand';
import { BusyLine } from './busy-line';
import { Button, IconButton } from './button';
import { Card, PressCard } from './card';
import { Award, Celebration } from './celebration';
import { Chip } from './chip';
import { Checkbox, SegmentedChoice } from './choice';
import { CodeField } from './code-field';
import { CountBadge } from './count-badge';
import { Dialog } from './dialog';
import { ExerciseOptionView } from './exercise-option-view';
import { Failure } from './failure';
import { Figure, Figures } from './figures';
import styles from './gallery.module.css';
import { Icon, iconNames } from './icon';
import { IconLabel } from './icon-label';
import { LetterTile } from './letter-tile';
import { ListCard, ListRow } from './list-row';
import { LoadView } from './load-view';
import { Messenger } from './messenger';
import { MessengerView, useMessenger } from './messenger-view';
import { MorePagesView } from './more-pages-view';
import { Notice } from './notice';
import { Pill } from './pill';
import { ProgressBar } from './progress-bar';
import { SelectField } from './select-field';
import { Skeleton } from './skeleton';
import { LoadingView, Spinner } from './spinner';
import {
  EmptyStateView,
  FullPageErrorView,
  IconMessageView,
  MaintenancePage,
  ReadOnlyBanner,
  RetryMessageView,
} from './state-views';
import { Tabs } from './tabs';
import { SearchFieldBar, TextField } from './text-field';
import './theme.css';

/** Every piece in every state, for developers who build a screen. */
export function Gallery() {
  const [messenger] = useState(() => new Messenger());
  return (
    <MessengerView messenger={messenger}>
      <AskView>
        <main className={styles.gallery}>
          <h1>Every piece we build with</h1>
          <Buttons />
          <Cards />
          <Fields />
          <Choices />
          <Exercises />
          <Numbers />
          <Overlays />
          <States />
          <Loading />
          <Brand />
          <Labels />
          <Joy />
          <Letters />
          <Icons />
        </main>
      </AskView>
    </MessengerView>
  );
}

function Section({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <section className={styles.section}>
      <h2>{title}</h2>
      {children}
    </section>
  );
}

function Row({ children }: { readonly children: ReactNode }) {
  return <div className={styles.row}>{children}</div>;
}

function Buttons() {
  const [liked, setLiked] = useState(false);
  return (
    <Section title="Buttons">
      {(['filled', 'tonal', 'outlined', 'text'] as const).map((kind) => (
        <Row key={kind}>
          <Button kind={kind}>Start reading</Button>
          <Button kind={kind} icon="play">
            Listen
          </Button>
          <Button kind={kind} busy>
            Saving
          </Button>
          <Button kind={kind} disabled>
            Not yet
          </Button>
          <Button kind={kind} tone="secondary">
            继续阅读
          </Button>
          <Button kind={kind} tone="danger">
            Delete
          </Button>
          <Button kind={kind} size="small">
            Small
          </Button>
        </Row>
      ))}
      <Row>
        <Button size="child" icon="book">
          Open the book
        </Button>
        <IconButton icon="sound" label="Listen" size="child" kind="filled" />
        <IconButton icon="microphone" label="Speak" size="child" kind="tonal" />
        <IconButton icon="heart" label="Keep" size="child" selected={liked} onClick={() => setLiked(!liked)} />
        <IconButton icon="back" label="Back" />
        <IconButton icon="refresh" label="Reload" busy />
        <IconButton icon="more" label="More" disabled />
      </Row>
      <Button wide>O responsável concorda e continua para a próxima página da história</Button>
    </Section>
  );
}

function Cards() {
  return (
    <Section title="Cards and rows">
      <div className={styles.columns}>
        <Card>
          <h3>A plain card</h3>
          <p className={styles.soft}>Holds things that belong together.</p>
        </Card>
        <PressCard tone="coral">
          <h3>Press me</h3>
          <p className={styles.soft}>The whole card is a button.</p>
        </PressCard>
        <PressCard tone="teal">
          <h3>词汇练习</h3>
          <p className={styles.soft}>12 个单词，读一读，拼一拼。</p>
        </PressCard>
        <PressCard tone="sun" disabled>
          <h3>Later</h3>
          <p className={styles.soft}>Finish the story first.</p>
        </PressCard>
      </div>
      <ListCard>
        <ListRow
          icon="lock"
          title="Account and security"
          note="Sign-in methods, contact details and account deletion"
          onClick={nothing}
        />
        <ListRow icon="gift" tone="coral" title="Activities" dot onClick={nothing} />
        <ListRow icon="globe" tone="sun" title="App language" value="Português (Brasil)" onClick={nothing} />
        <ListRow title="Version" value="1.0.0" />
      </ListCard>
    </Section>
  );
}

function Fields() {
  const [phone, setPhone] = useState('');
  const [code, setCode] = useState('48');
  const [search, setSearch] = useState('puddle');
  const [order, setOrder] = useState<'recent' | 'alphabetical'>('recent');
  return (
    <Section title="Fields">
      <div className={styles.columns}>
        <TextField
          label="Phone number"
          prefix="+86"
          inputMode="tel"
          autoComplete="tel-national"
          placeholder="138 0013 8000"
          value={phone}
          onChange={setPhone}
          suffix={
            <Button kind="text" size="small">
              Send code
            </Button>
          }
          hint="We send a code that is valid for 5 minutes."
        />
        <TextField label="Nickname" value="Mia the very fast" onChange={nothing} error="At most 12 characters." />
        <CodeField label="Code" length={4} value={code} onChange={setCode} />
        <SearchFieldBar label="Search for a word" value={search} onChange={setSearch} />
        <SelectField
          label="Sorted by"
          options={[
            { value: 'recent', label: 'Last added' },
            { value: 'alphabetical', label: 'A to Z' },
          ]}
          value={order}
          onChange={setOrder}
        />
        <TextField label="Can't be changed" value="138****8000" onChange={nothing} disabled />
      </div>
    </Section>
  );
}

function Choices() {
  const [language, setLanguage] = useState('zh-Hans');
  const [tab, setTab] = useState('words');
  const [agreed, setAgreed] = useState(false);
  const [filters, setFilters] = useState<readonly string[]>(['New']);
  return (
    <Section title="Choices">
      <SegmentedChoice
        label="Explanations in"
        options={[
          { value: 'zh-Hans', label: '简体中文' },
          { value: 'en', label: 'English' },
          { value: 'ja', label: '日本語' },
        ]}
        value={language}
        onChange={setLanguage}
      />
      <Row>
        {['New', 'Known', 'With audio'].map((name) => (
          <Chip
            key={name}
            selected={filters.includes(name)}
            onClick={() => setFilters(filters.includes(name) ? filters.filter((other) => other !== name) : [...filters, name])}
          >
            {name}
          </Chip>
        ))}
      </Row>
      <Checkbox
        label="I am the guardian and agree to the terms of service and the privacy policy"
        checked={agreed}
        onChange={setAgreed}
      />
      <Tabs
        label="Parts of the word list"
        tabs={[
          { id: 'words', label: 'Words', icon: 'wordbook' },
          { id: 'phrases', label: 'Phrases', dot: true },
          { id: 'grammar', label: 'Grammar' },
        ]}
        selected={tab}
        onSelect={setTab}
      >
        <Card>What {tab} holds.</Card>
      </Tabs>
    </Section>
  );
}

function Exercises() {
  const [answer, setAnswer] = useState('B');
  const [letters, setLetters] = useState('');
  return (
    <Section title="Exercises">
      <div className={styles.columns}>
        <fieldset className={styles.section} aria-label="Who ate the noodles?">
          {['Panda', 'Nobody at all', 'The little white cat from next door, at night, when everybody slept'].map(
            (name, index) => (
              <ExerciseOptionView
                key={name}
                name="noodles"
                id={'ABC'.charAt(index)}
                chosen={answer === 'ABC'.charAt(index)}
                onChoose={() => setAnswer('ABC'.charAt(index))}
              >
                {name}
              </ExerciseOptionView>
            ),
          )}
        </fieldset>
        <fieldset className={styles.section} aria-label="Where is the moon?">
          <ExerciseOptionView name="moon" id="A" chosen={false} verdict="right">
            In the sky
          </ExerciseOptionView>
          <ExerciseOptionView name="moon" id="B" chosen verdict="wrong">
            In the bucket
          </ExerciseOptionView>
        </fieldset>
      </div>
      <Row>
        {['s', 'n', 'a', 'i', 'l'].map((letter) => (
          <LetterTile
            key={letter}
            state={letters.includes(letter) ? 'used' : 'free'}
            onClick={() => setLetters(letters + letter)}
          >
            {letter}
          </LetterTile>
        ))}
        <LetterTile state="wrong">ʃ</LetterTile>
      </Row>
    </Section>
  );
}

function Numbers() {
  return (
    <Section title="Numbers">
      <IconLabel icon="statistics">This week</IconLabel>
      <Figures>
        <Figure label="Exercises tried" value={128} unit="times" />
        <Figure label="Books" value={6} />
        <Figure label="Right at the first try" value="87.5%" />
        <Figure label="学习积分" value={12.5} unit="分" />
      </Figures>
      <ProgressBar label="Sentence 3 of 8" value={3} max={8} />
      <Row>
        <BadgeStamp icon="puzzle" earned />
        <BadgeStamp icon="keyboard" earned={false} progress={0.4} />
        <BadgeStamp icon="headphones" earned={false} />
        <CountBadge count={3} />
        <CountBadge count={120} />
      </Row>
      <Notice>Some early records are missing.</Notice>
      <Failure>This number is used by another account.</Failure>
      <Notice icon="bulb" tone="teal">
        Look up a word while you read: that counts, too.
      </Notice>
      <Notice icon="offline" tone="sun" action={<IconButton icon="refresh" label="Try again" />}>
        3 changes wait for a connection
      </Notice>
    </Section>
  );
}

function Overlays() {
  const { showSnackMessage, showToast } = useMessenger();
  const ask = useAsk();
  const [open, setOpen] = useState<'long' | 'sheet' | 'high sheet'>();
  const close = () => setOpen(undefined);
  const restart = async () => {
    if (await ask({ title: 'Start over?', yes: 'Start over', no: 'Go on typing' })) showToast('Back to the first word');
  };
  const removeWords = async () => {
    const yes = await ask({
      icon: 'trash',
      title: 'Remove all words of this book?',
      text: 'Your answers stay. You can add the words again at any time.',
      yes: 'Remove',
      no: 'Keep them',
      destructive: true,
    });
    if (yes) showToast('12 words removed', { tone: 'success' });
  };
  return (
    <Section title="Dialogs, sheets and messages">
      <Row>
        <Button kind="outlined" onClick={() => void restart()}>
          Question
        </Button>
        <Button kind="outlined" onClick={() => void removeWords()}>
          Serious question
        </Button>
        <Button
          kind="outlined"
          onClick={() => void ask({ icon: 'info', title: 'This number belongs to another account', yes: 'Got it' })}
        >
          Notice
        </Button>
        <Button
          kind="outlined"
          onClick={() =>
            void ask({
              title: 'A new badge!',
              text: (
                <Award picture={<BadgeStamp icon="puzzle" earned size={128} />}>
                  <strong>Word match</strong>
                  <p>The Slowest Bus in Town</p>
                </Award>
              ),
              yes: 'Go on',
              no: 'See all badges',
            })
          }
        >
          Award
        </Button>
        <Button kind="outlined" onClick={() => setOpen('long')}>
          Long dialog
        </Button>
        <Button kind="outlined" onClick={() => setOpen('sheet')}>
          Bottom sheet
        </Button>
        <Button kind="outlined" onClick={() => setOpen('high sheet')}>
          Sheet with a handle
        </Button>
        <Button kind="outlined" onClick={() => showSnackMessage('Saved')}>
          Snack message
        </Button>
        <Button
          kind="outlined"
          onClick={() =>
            showToast('Removed “puddle” from wordbook', {
              replace: true,
              action: { label: 'Undo', run: () => showSnackMessage('It is back') },
            })
          }
        >
          With undo
        </Button>
        <Button
          kind="outlined"
          onClick={() => showToast('We could not reach the service. Check your connection and try again.', { tone: 'error' })}
        >
          Failure
        </Button>
      </Row>
      <Dialog
        open={open === 'long'}
        onClose={close}
        title="服务条款"
        actions={<Button onClick={() => showToast('Shown over the dialog')}>监护人同意并继续</Button>}
      >
        {Array.from({ length: 12 }, (_, index) => (
          <p key={index}>我们只收集让孩子学习所必需的信息，并且不会把它们卖给任何人。监护人随时可以查看和删除。</p>
        ))}
      </Dialog>
      <BottomSheet resizable open={open === 'high sheet'} onClose={close} title="5 May">
        <p>One day of a child.</p>
      </BottomSheet>
      <BottomSheet open={open === 'sheet'} onClose={close} title="puddle">
        <p className="phonetic">/ˈpʌd.əl/</p>
        {Array.from({ length: 14 }, (_, index) => (
          <ListRow key={index} icon="sound" title={`Jump into puddle number ${index + 1}!`} />
        ))}
      </BottomSheet>
    </Section>
  );
}

function States() {
  const [strip, setStrip] = useState(false);
  return (
    <Section title="When there is nothing to show">
      <div className={styles.columns}>
        <Card>
          <EmptyStateView
            icon="wordbook"
            message="No words yet. Tap the star beside a word in a story."
            actionLabel="Open the bookshelf"
            onAction={nothing}
          />
        </Card>
        <Card>
          <IconMessageView
            icon="lock"
            message="Sign in to keep your words on every device."
            actionLabel="Sign in"
            onAction={nothing}
          />
        </Card>
        <Card>
          <RetryMessageView
            message="Unable to load the bookshelf. Couldn’t connect. Check your network settings."
            onRetry={nothing}
          />
        </Card>
        <Card>
          <LoadingView />
        </Card>
        <Card className={styles.section}>
          <Skeleton height="120px" />
          <Skeleton lines={3} />
        </Card>
        <Card className={styles.busy}>
          What is there can be read while it changes.
          <BusyLine busy />
        </Card>
      </div>
      <div className={styles.pages}>
        <FullPageErrorView onRetry={nothing} />
        <MaintenancePage>
          <Button kind="text" icon="globe">
            Service region: Mainland China (CN)
          </Button>
        </MaintenancePage>
      </div>
      <Row>
        <Button kind="outlined" onClick={() => setStrip(!strip)}>
          Read-only strip
        </Button>
        {strip && <ReadOnlyBanner />}
      </Row>
    </Section>
  );
}

/** Every third answer gets lost on the way. */
function unreliableWords() {
  let asked = 0;
  return async (from: string | null) => {
    await delay(600);
    if (asked++ % 3 === 0) throw new ApiRequestError('connectionError');
    const first = Number(from ?? 1);
    return { items: Array.from({ length: 8 }, (_, index) => `Word ${first + index}`), next: first < 40 ? `${first + 8}` : null };
  };
}

function Loading() {
  const [{ words, moreWords }] = useState(() => {
    const fetchWords = unreliableWords();
    const list = new Loader(() => fetchWords(null));
    return { words: list, moreWords: new MorePages(list, fetchWords, (word) => word) };
  });
  useEffect(() => void words.load(), [words]);
  return (
    <Section title="What is loaded, page by page">
      <Row>
        <Button kind="outlined" icon="refresh" onClick={() => void words.load()}>
          Look for news
        </Button>
      </Row>
      <Card className={styles.list} data-testid="gallery-loading">
        <LoadView loader={words} waiting={<Skeleton lines={8} />}>
          {({ items }) => items.map((word) => <p key={word}>{word}</p>)}
        </LoadView>
        <MorePagesView pages={moreWords} />
      </Card>
    </Section>
  );
}

function Brand() {
  return (
    <Section title="Brand">
      <BrandHeader />
      <Row>
        <BrandIcon size={120} />
        <BrandIcon size={72} />
        <BrandIcon size={40} />
      </Row>
    </Section>
  );
}

function Joy() {
  const [times, setTimes] = useState(0);
  return (
    <Section title="A moment of joy">
      <div className={styles.joy}>
        <Button onClick={() => setTimes(times + 1)}>Finish</Button>
        {times > 0 && (
          <Celebration key={times} icon="badge">
            You did it!
          </Celebration>
        )}
      </div>
    </Section>
  );
}

function Labels() {
  return (
    <Section title="Labels">
      <Row>
        <Pill>noun</Pill>
        <Pill icon="sound" tone="teal">
          UK <span className="phonetic">/ˈpʌd.əl/</span>
        </Pill>
        <Pill tone="coral">Beginner</Pill>
        <Pill tone="sun" icon="star">
          Full score
        </Pill>
        <Pill tone="error">Failed</Pill>
        <BadgeCountChip count={12} />
        <BadgeDot diameter={8} />
        <Spinner />
      </Row>
    </Section>
  );
}

function Letters() {
  return (
    <Section title="Letters">
      <p className={styles.display}>Read. Listen. Laugh.</p>
      <h1>My bookshelf 我的书架</h1>
      <p className={styles.smallHeadline}>The Moon in the Bucket</p>
      <h2>Today’s words</h2>
      <h3>A card’s title</h3>
      <p className={styles.soft}>
        Body text for grown-ups: learning explanations are not available in your interface language yet.
        学习讲解暂不支持当前界面语言。
      </p>
      <p className="story">
        “Who put the moon in my bucket?” asked Bo. Illy laughed: “It fell in at 7:41!” <b>Splash!</b>
      </p>
      <p className="phonetic">/θɪŋk/ /ˈtʃɒk.lət/ /ðəʊ/ /ˈmeʒ.ə/ /fɔːˈɡet/</p>
    </Section>
  );
}

function Icons() {
  return (
    <Section title="Icons">
      <div className={styles.icons}>
        {iconNames.map((name) => (
          <figure key={name}>
            <Icon name={name} size={32} />
            <Icon name={name} size={32} selected className={styles.chosen} />
            <figcaption>{name}</figcaption>
          </figure>
        ))}
      </div>
    </Section>
  );
}

function nothing() {}
