import { useMemo, useRef, useState } from 'react';
import { textsOf } from '../l10n/use-text';
import { BottomSheet } from '../ui/bottom-sheet';
import { IconButton } from '../ui/button';
import { Column } from '../ui/column';
import { takeFocus } from '../ui/keep-focus';
import { ListCard, ListRow } from '../ui/list-row';
import { PageFrame } from '../ui/page-frame';
import { smoothly } from '../ui/smoothly';
import { useLoader } from '../ui/use-loader';
import { useStore } from '../ui/use-store';
import { useDocumentLinks, type OpenExternally } from './document-links';
import styles from './document-page.module.css';
import { DocumentView, type DocumentViewProps, type MarkdownDocument } from './document-view';
import { parseMarkdown } from './markdown';
import { buildDocumentOutline, type MarkdownDocumentSection } from './markdown-document-outline';
import { MarkdownView } from './markdown-view';

const { useText } = textsOf('documents');

interface MarkdownDocumentPageProps extends Pick<DocumentViewProps, 'describe' | 'failed'> {
  readonly title: string;
  /** Give the same function for the same document. */
  readonly load: () => Promise<MarkdownDocument>;
  readonly openExternally: OpenExternally;
}

/** The button that leads back to the top appears once the user has scrolled down by this many pixels. */
const farDown = 480;

/** A long text from the service, with its sections to choose from. */
export function MarkdownDocumentPage({ title, load, openExternally, ...failures }: MarkdownDocumentPageProps) {
  const { compliance } = useText();
  const document = useLoader(load);
  const text = useStore(document.state, ({ content }) => content?.text);
  const openLink = useDocumentLinks(openExternally);
  const [choosing, setChoosing] = useState(false);
  const [scrolledFar, setScrolledFar] = useState(false);
  const scroller = useRef<HTMLDivElement>(null);
  const outline = useMemo(() => (text === undefined ? null : buildDocumentOutline(parseMarkdown(text))), [text]);
  const sections = outline?.sections ?? [];

  const reloadFromTop = () => {
    setChoosing(false);
    setScrolledFar(false);
    document.clear();
    void document.load();
  };

  const showSection = (index: number) => {
    setChoosing(false);
    const section = scroller.current?.querySelectorAll('section')[index];
    section?.scrollIntoView({ block: 'start', behavior: smoothly() });
    const heading = section?.querySelector('h1, h2, h3, h4');
    // As the sheet closes, it gives the focus back to its button.
    if (heading) requestAnimationFrame(() => takeFocus(heading));
  };

  return (
    <PageFrame
      fixed
      title={title}
      actions={
        <>
          {sections.length > 0 && (
            <IconButton
              icon="list"
              label={compliance.contents}
              data-testid="markdown-table-of-contents-button"
              onClick={() => setChoosing(true)}
            />
          )}
          <IconButton icon="refresh" label={compliance.reload} onClick={reloadFromTop} />
        </>
      }
    >
      <div
        ref={scroller}
        data-testid="markdown-document-scroll-view"
        tabIndex={-1}
        className={styles.scroller}
        onScroll={(event) => setScrolledFar(event.currentTarget.scrollTop >= farDown)}
      >
        <Column>
          <DocumentView document={document} {...failures}>
            {({ images }) => {
              const look = { onOpenLink: openLink, showImage: (source: string) => images?.has(source) ?? false };
              return (
                <article>
                  {outline && outline.introduction.blocks.length > 0 && <MarkdownView text={outline.introduction} {...look} />}
                  {sections.map((section, index) => (
                    <section key={index} className={styles.section}>
                      <MarkdownView text={section.content} {...look} />
                    </section>
                  ))}
                </article>
              );
            }}
          </DocumentView>
        </Column>
      </div>
      {sections.length > 0 && scrolledFar && (
        <IconButton
          kind="filled"
          icon="chevron-up"
          label={compliance.backToTop}
          data-testid="markdown-back-to-top-button"
          className={styles.toTop}
          onClick={() => scroller.current?.scrollTo({ top: 0, behavior: smoothly() })}
        />
      )}
      <TableOfContents open={choosing} sections={sections} onClose={() => setChoosing(false)} onChoose={showSection} />
    </PageFrame>
  );
}

interface TableOfContentsProps {
  readonly open: boolean;
  readonly sections: readonly MarkdownDocumentSection[];
  readonly onClose: () => void;
  readonly onChoose: (index: number) => void;
}

function TableOfContents({ open, sections, onClose, onChoose }: TableOfContentsProps) {
  const { compliance } = useText();
  return (
    <BottomSheet open={open} onClose={onClose} title={compliance.contents} data-testid="markdown-table-of-contents">
      <ListCard>
        {sections.map(({ title }, index) => (
          <ListRow
            key={index}
            data-testid={`markdown-table-of-contents-item-${index}`}
            title={title}
            onClick={() => onChoose(index)}
          />
        ))}
      </ListCard>
    </BottomSheet>
  );
}
