import type { RootContent } from 'mdast';
import type { Markdown } from './markdown';

interface MarkdownDocumentOutline {
  /** What stands before the first section; the whole text when there is none. */
  readonly introduction: Markdown;
  readonly sections: readonly MarkdownDocumentSection[];
}

export interface MarkdownDocumentSection {
  readonly title: string;
  /** Its heading included. */
  readonly content: Markdown;
}

/** Cuts a text at its headings of the second level. */
export function buildDocumentOutline({ blocks, addresses }: Markdown): MarkdownDocumentOutline {
  const starts = blocks.flatMap((block, at) => {
    const title = block.type === 'heading' && block.depth === 2 ? sectionTitleText(block) : '';
    return title ? [{ at, title }] : [];
  });
  const cut = (from: number, to?: number): Markdown => ({ blocks: blocks.slice(from, to), addresses });
  return {
    introduction: cut(0, starts[0]?.at),
    sections: starts.map(({ at, title }, index) => ({ title, content: cut(at, starts[index + 1]?.at) })),
  };
}

/** A heading as plain words. */
function sectionTitleText(heading: RootContent): string {
  return wordsOf(heading)
    .replace(/<[^>]+>|[`*_~]/g, '')
    .trim();
}

function wordsOf(node: RootContent): string {
  if ('children' in node) return node.children.map(wordsOf).join('');
  if ('value' in node) return node.value;
  return 'alt' in node ? (node.alt ?? '') : '';
}
