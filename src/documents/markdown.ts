import type { RootContent } from 'mdast';
import { fromMarkdown } from 'mdast-util-from-markdown';
import { gfmStrikethroughFromMarkdown } from 'mdast-util-gfm-strikethrough';
import { gfmTableFromMarkdown } from 'mdast-util-gfm-table';
import { cjkFriendlyExtension } from 'micromark-extension-cjk-friendly';
import { gfmStrikethroughCjkFriendly } from 'micromark-extension-cjk-friendly-gfm-strikethrough';
import { gfmTable } from 'micromark-extension-gfm-table';

export interface Markdown {
  readonly blocks: readonly RootContent[];
  /** Addresses that are written apart from their links, as for `[terms][1]`. */
  readonly addresses: ReadonlyMap<string, string>;
}

const options = {
  // HTML stays plain text.
  extensions: [
    cjkFriendlyExtension(),
    gfmTable(),
    gfmStrikethroughCjkFriendly(),
    { disable: { null: ['htmlFlow', 'htmlText'] } },
  ],
  mdastExtensions: [gfmTableFromMarkdown(), gfmStrikethroughFromMarkdown()],
};

/** A line that opens a dozen lists or quotes inside one another. The parser would take minutes for some of them. */
const bottomless = /^(?![ \t]*([-*_])(?:[ \t]*\1)*[ \t]*$)(?:[ \t]*(?:>|(?:[-+*]|\d{1,9}[.)])(?=[ \t]))){12}/m;

export function parseMarkdown(text: string): Markdown {
  const addresses = new Map<string, string>();
  if (bottomless.test(text)) return { blocks: [{ type: 'paragraph', children: [{ type: 'text', value: text }] }], addresses };
  const blocks = fromMarkdown(text, options).children;
  collectAddresses(blocks, addresses);
  return { blocks, addresses };
}

function collectAddresses(nodes: readonly RootContent[], into: Map<string, string>): void {
  for (const node of nodes) {
    if ('children' in node) collectAddresses(node.children, into);
    else if (node.type === 'definition' && !into.has(node.identifier)) into.set(node.identifier, node.url);
  }
}
