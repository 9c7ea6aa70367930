import { useCallback, useEffect, useRef, useState, type ReactNode } from 'react';
import { useText } from '../l10n/use-text';
import { Button } from '../ui/button';
import { Dialog } from '../ui/dialog';
import { usePages } from '../ui/pages';
import type { CatalogBook } from './catalog';
import { isSelectableContentLocale } from './content-locale';
import type { ContentLocalePreference } from './content-locale-preference';
import styles from './open-book.module.css';
import { teachingLanguageLabel } from './teaching-language-label';

/**
 * What a tap on a book does. A book that isn't explained in the chosen language asks for another one first,
 * in the dialog that the page must show.
 */
export function useOpenBook(preference: ContentLocalePreference): {
  readonly openBook: (book: CatalogBook) => void;
  /** Call it when a finger touches a book: by the time it is lifted, much of the book is there. */
  readonly prepareBook: (book: CatalogBook) => void;
  readonly bookLanguageDialog: ReactNode;
} {
  const pages = usePages();
  const [asked, setAsked] = useState<CatalogBook | null>(null);
  const [asking, setAsking] = useState(false);

  // The same function for the life of the page, or a thousand books would be drawn again for nothing.
  const latestPages = useRef(pages);
  useEffect(() => {
    latestPages.current = pages;
  }, [pages]);
  const enter = useCallback(({ bookKey }: CatalogBook) => void latestPages.current.push('book', { bookKey }), []);

  const isExplained = useCallback(
    ({ bookKey, availability }: CatalogBook) =>
      availability.availableContentLocales.includes(preference.contentLocaleForScope(bookKey)),
    [preference],
  );
  const prepareBook = useCallback(
    (book: CatalogBook) => {
      if (isExplained(book)) latestPages.current.prepare('book', { bookKey: book.bookKey });
    },
    [isExplained],
  );
  const openBook = useCallback(
    (book: CatalogBook) => {
      if (isExplained(book)) return enter(book);
      setAsked(book);
      setAsking(true);
    },
    [isExplained, enter],
  );

  const choose = (book: CatalogBook, locale: string) => {
    preference.chooseBookContentLocale(book.availability, locale);
    setAsking(false);
    enter(book);
  };

  return {
    openBook,
    prepareBook,
    bookLanguageDialog: <BookLanguageDialog open={asking} book={asked} onChoose={choose} onCancel={() => setAsking(false)} />,
  };
}

interface BookLanguageDialogProps {
  readonly open: boolean;
  /** Stays while the dialog fades out. */
  readonly book: CatalogBook | null;
  readonly onChoose: (book: CatalogBook, locale: string) => void;
  readonly onCancel: () => void;
}

function BookLanguageDialog({ open, book, onChoose, onCancel }: BookLanguageDialogProps) {
  const text = useText();
  const languages = book?.availability.availableContentLocales.filter(isSelectableContentLocale) ?? [];
  return (
    <Dialog
      open={open}
      onClose={onCancel}
      icon="globe"
      title={text.bookshelf.explanationLanguageNotInRevision}
      text={text.bookshelf.chooseExplanationLanguageNote}
      actions={
        <Button kind="text" onClick={onCancel}>
          {text.shell.cancel}
        </Button>
      }
    >
      <div className={styles.languages}>
        {languages.map((locale) => (
          <Button
            key={locale}
            data-testid={`book-language-choose-${locale}`}
            kind="tonal"
            tone="secondary"
            wide
            onClick={() => book && onChoose(book, locale)}
          >
            {teachingLanguageLabel(locale, text)}
          </Button>
        ))}
      </div>
    </Dialog>
  );
}
