import { useMemo, useState, type ReactNode } from 'react';
import { contentLinkPolicy, isAllowedLinkTarget } from './content-policy';
import { parseMarkdown, type Block } from './markdown';
import type { Inline } from './markdown-inline';
import styles from './markdown-view.module.css';

interface MarkdownViewProps {
  readonly text: string;
  /** Gets every link that is pressed, as it is written: whether it may be opened is decided there. */
  readonly onOpenLink: (target: string) => void;
  /** Which pictures may be loaded. None without it. */
  readonly showImage?: (source: string) => boolean;
}

/** A text with headings, lists and links. HTML in it is shown as the text it is. */
export function MarkdownView({ text, onOpenLink, showImage = () => false }: MarkdownViewProps) {
  const blocks = useMemo(() => parseMarkdown(text), [text]);
  return <div className={styles.markdown}>{drawBlocks(blocks, { onOpenLink, showImage })}</div>;
}

type Rules = Required<Pick<MarkdownViewProps, 'onOpenLink' | 'showImage'>>;

function drawBlocks(blocks: readonly Block[], rules: Rules): ReactNode {
  return blocks.map((block, index) => <BlockView key={index} block={block} rules={rules} />);
}

function BlockView({ block, rules }: { readonly block: Block; readonly rules: Rules }): ReactNode {
  switch (block.kind) {
    case 'heading': {
      const Heading = `h${block.level}` as 'h1' | 'h2' | 'h3' | 'h4' | 'h5' | 'h6';
      return <Heading>{drawInline(block.content, rules)}</Heading>;
    }
    case 'paragraph':
      return <p>{drawInline(block.content, rules)}</p>;
    case 'list': {
      const items = block.items.map((item, index) => <li key={index}>{drawBlocks(item, rules)}</li>);
      return block.start === undefined ? <ul>{items}</ul> : <ol start={block.start}>{items}</ol>;
    }
    case 'quote':
      return <blockquote>{drawBlocks(block.blocks, rules)}</blockquote>;
    case 'code':
      return (
        <pre>
          <code>{block.text}</code>
        </pre>
      );
    case 'rule':
      return <hr />;
    case 'table':
      return (
        <div className={styles.table}>
          <table>
            <thead>
              <tr>
                {block.head.map((cell, index) => (
                  <th key={index}>{drawInline(cell, rules)}</th>
                ))}
              </tr>
            </thead>
            <tbody>
              {block.rows.map((row, index) => (
                <tr key={index}>
                  {row.map((cell, column) => (
                    <td key={column}>{drawInline(cell, rules)}</td>
                  ))}
                </tr>
              ))}
            </tbody>
          </table>
        </div>
      );
  }
}

function drawInline(content: readonly Inline[], rules: Rules): ReactNode {
  return content.map((piece, index) =>
    typeof piece === 'string' ? piece : <InlineView key={index} piece={piece} rules={rules} />,
  );
}

function InlineView({ piece, rules }: { readonly piece: Exclude<Inline, string>; readonly rules: Rules }): ReactNode {
  switch (piece.kind) {
    case 'strong':
      return <strong>{drawInline(piece.content, rules)}</strong>;
    case 'emphasis':
      return <em>{drawInline(piece.content, rules)}</em>;
    case 'struck':
      return <s>{drawInline(piece.content, rules)}</s>;
    case 'code':
      return <code>{piece.text}</code>;
    case 'break':
      return <br />;
    case 'image':
      return rules.showImage(piece.source) && <Picture source={piece.source} alternative={piece.alternative} />;
    case 'link':
      return (
        <Link target={piece.target} onOpen={rules.onOpenLink}>
          {drawInline(piece.content, rules)}
        </Link>
      );
  }
}

const secureWeb = contentLinkPolicy([], ['https']);

function Link({
  target,
  onOpen,
  children,
}: {
  readonly target: string;
  readonly onOpen: (target: string) => void;
  readonly children: ReactNode;
}) {
  // Only an address that can do no harm becomes one for the browser, which opens it past our rules on a middle click.
  if (!isAllowedLinkTarget(secureWeb, target)) {
    return (
      <button type="button" className={styles.link} onClick={() => onOpen(target)}>
        {children}
      </button>
    );
  }
  return (
    <a
      href={target}
      rel="noreferrer"
      onClick={(event) => {
        event.preventDefault();
        onOpen(target);
      }}
    >
      {children}
    </a>
  );
}

function Picture({ source, alternative }: { readonly source: string; readonly alternative: string }) {
  const [failed, setFailed] = useState(false);
  return failed ? null : (
    <img src={source} alt={alternative} loading="lazy" referrerPolicy="no-referrer" onError={() => setFailed(true)} />
  );
}
