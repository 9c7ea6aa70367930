import type { RootContent, Table } from 'mdast';
import { useMemo, type ReactNode } from 'react';
import { usePictureSource } from '../ui/picture';
import { contentLinkPolicy, isAllowedLinkTarget } from './content-policy';
import { parseMarkdown, type Markdown } from './markdown';
import styles from './markdown-view.module.css';

interface MarkdownViewProps {
  readonly text: string | Markdown;
  /** Called with every link that the user presses, as it is written. The caller decides whether to open it. */
  readonly onOpenLink: (target: string) => void;
  /** Which pictures may be loaded. None without it. */
  readonly showImage?: (source: string) => boolean;
  /** Gives the address at which this device can fetch a picture, where that is another one. */
  readonly reachable?: (address: string) => string;
}

/** A text with headings, lists and links. HTML in it is shown as plain text. */
export function MarkdownView({ text, onOpenLink, showImage = () => false, reachable = (address) => address }: MarkdownViewProps) {
  const { blocks, addresses } = useMemo(() => (typeof text === 'string' ? parseMarkdown(text) : text), [text]);
  return <div className={styles.markdown}>{draw(blocks, { onOpenLink, showImage, reachable, addresses })}</div>;
}

interface Rules extends Pick<Markdown, 'addresses'> {
  readonly onOpenLink: (target: string) => void;
  readonly showImage: (source: string) => boolean;
  readonly reachable: (address: string) => string;
}

function draw(nodes: readonly RootContent[], rules: Rules): ReactNode {
  return nodes.map((node, index) => <Node key={index} node={node} rules={rules} />);
}

const wide = String.raw`[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u303f\uff00-\uffef]`;
/** A line end between two Chinese or Japanese characters doesn't become a space. */
const wideLineEnd = new RegExp(`(?<=${wide})\n(?=${wide})`, 'gu');

function Node({ node, rules }: { readonly node: RootContent; readonly rules: Rules }): ReactNode {
  switch (node.type) {
    case 'text':
      return node.value.replace(wideLineEnd, '');
    case 'heading': {
      const Heading = `h${node.depth}` as const;
      return <Heading>{draw(node.children, rules)}</Heading>;
    }
    case 'paragraph':
      return <p>{draw(node.children, rules)}</p>;
    case 'list': {
      const items = draw(node.children, rules);
      return node.ordered ? <ol start={node.start ?? 1}>{items}</ol> : <ul>{items}</ul>;
    }
    case 'listItem':
      return <li>{draw(node.children, rules)}</li>;
    case 'blockquote':
      return <blockquote>{draw(node.children, rules)}</blockquote>;
    case 'code':
      return (
        <pre>
          <code>{node.value}</code>
        </pre>
      );
    case 'thematicBreak':
      return <hr />;
    case 'table':
      return <TableView table={node} rules={rules} />;
    case 'strong':
      return <strong>{draw(node.children, rules)}</strong>;
    case 'emphasis':
      return <em>{draw(node.children, rules)}</em>;
    case 'delete':
      return <s>{draw(node.children, rules)}</s>;
    case 'inlineCode':
      return <code>{node.value}</code>;
    case 'break':
      return <br />;
    case 'link':
    case 'linkReference':
      return (
        <Link target={addressOf(node, rules)} onOpen={rules.onOpenLink}>
          {draw(node.children, rules)}
        </Link>
      );
    case 'image':
    case 'imageReference': {
      const source = addressOf(node, rules);
      return rules.showImage(source) && <Picture source={rules.reachable(source)} alternative={node.alt ?? ''} />;
    }
    default:
      return null;
  }
}

function addressOf(node: { readonly url: string } | { readonly identifier: string }, { addresses }: Rules): string {
  return 'url' in node ? node.url : (addresses.get(node.identifier) ?? '');
}

function TableView({ table, rules }: { readonly table: Table; readonly rules: Rules }) {
  const [head, ...rows] = table.children.map((row) => row.children.map((cell) => draw(cell.children, rules)));
  return (
    <div className={styles.table}>
      <table>
        <thead>
          <tr>
            {head?.map((cell, column) => (
              <th key={column}>{cell}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row, index) => (
            <tr key={index}>
              {row.map((cell, column) => (
                <td key={column}>{cell}</td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

const secureWeb = contentLinkPolicy([], ['https']);

interface LinkProps {
  readonly target: string;
  readonly onOpen: (target: string) => void;
  readonly children: ReactNode;
}

function Link({ target, onOpen, children }: LinkProps) {
  // On a middle click the browser opens the address without asking `onOpenLink`. So only safe addresses become an `href`.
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
  const { source: address, image, loaded, failed } = usePictureSource(source, source);
  return (
    address && (
      <img
        ref={image}
        src={address}
        alt={alternative}
        loading="lazy"
        referrerPolicy="no-referrer"
        onLoad={loaded}
        onError={failed}
      />
    )
  );
}
