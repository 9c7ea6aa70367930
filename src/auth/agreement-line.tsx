import { Checkbox } from '../ui/choice';
import { usePages } from '../ui/pages';
import styles from './agreement-line.module.css';

interface AgreementLineProps {
  /** The line in pieces: what is said of the documents, the first, the word between them, the second. */
  readonly lead: string;
  readonly first: AgreementDocument;
  readonly and: string;
  readonly second: AgreementDocument;
  /** Where agreeing takes a tick. */
  readonly tick: AgreementTick | null;
}

interface AgreementDocument {
  readonly title: string;
  readonly page: 'terms' | 'privacy';
}

interface AgreementTick {
  /** Read aloud in place of the whole line. */
  readonly label?: string;
  readonly checked: boolean;
  readonly disabled: boolean;
  readonly onChange: (checked: boolean) => void;
}

/** Leads to the terms and the privacy policy from a page on which users sign in. */
export function AgreementLine({ lead, first, and, second, tick }: AgreementLineProps) {
  const line = (
    <>
      {lead}
      <DocumentLink {...first} />
      {and}
      <DocumentLink {...second} />
    </>
  );
  if (!tick) return <p className={styles.line}>{line}</p>;
  return (
    <div data-testid="login-privacy-agreement" className={styles.line}>
      <Checkbox
        data-testid="login-privacy-agreement-checkbox"
        aria-label={tick.label}
        label={<span>{line}</span>}
        checked={tick.checked}
        disabled={tick.disabled}
        onChange={tick.onChange}
      />
    </div>
  );
}

function DocumentLink({ title, page }: AgreementDocument) {
  const pages = usePages();
  return (
    <button type="button" className={styles.link} onClick={() => void pages.push(page)}>
      {title}
    </button>
  );
}
