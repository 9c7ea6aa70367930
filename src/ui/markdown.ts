import { deepest, parseInline, type Inline } from './markdown-inline';

export type Block =
  | { readonly kind: 'heading'; readonly level: number; readonly content: readonly Inline[] }
  | { readonly kind: 'paragraph'; readonly content: readonly Inline[] }
  | { readonly kind: 'list'; readonly start: number | undefined; readonly items: readonly (readonly Block[])[] }
  | { readonly kind: 'quote'; readonly blocks: readonly Block[] }
  | { readonly kind: 'code'; readonly text: string }
  | {
      readonly kind: 'table';
      readonly head: readonly (readonly Inline[])[];
      readonly rows: readonly (readonly (readonly Inline[])[])[];
    }
  | { readonly kind: 'rule' };

const fence = /^ {0,3}(`{3,}|~{3,})/;
const heading = /^ {0,3}(#{1,6})(?:[ \t]+(.*))?$/;
const rule = /^ {0,3}(?:(?:\*[ \t]*){3,}|(?:-[ \t]*){3,}|(?:_[ \t]*){3,})$/;
const bullet = /^( {0,3})([-*+]|\d{1,9}[.)])([ \t]+|$)/;
const tableRule = /^ {0,3}\|?[ \t]*:?-+:?[ \t]*(?:\|[ \t]*:?-+:?[ \t]*)*\|?[ \t]*$/;

/**
 * Reads the Markdown that our texts use. HTML in it stays the text it is, and two rules are made for
 * Chinese: emphasis may end right before a character, and a line break inside a paragraph adds no blank.
 */
export function parseMarkdown(source: string): readonly Block[] {
  return parseBlocks(source.replace(/\r\n?/g, '\n').split('\n'), 0);
}

function parseBlocks(lines: readonly string[], depth: number): readonly Block[] {
  const blocks: Block[] = [];
  let at = 0;
  while (at < lines.length) {
    const line = lines[at] ?? '';
    const fenceMark = fence.exec(line)?.[1];
    const title = heading.exec(line);
    if (line.trim() === '') {
      at += 1;
    } else if (fenceMark) {
      const closing = new RegExp(`^ {0,3}${fenceMark.charAt(0)}{${fenceMark.length},}[ \\t]*$`);
      const end = findLine(lines, at + 1, (other) => closing.test(other));
      blocks.push({ kind: 'code', text: lines.slice(at + 1, end).join('\n') });
      at = end + 1;
    } else if (title) {
      const words = (title[2] ?? '').trimEnd().replace(/(?:^|[ \t])#+$/, '');
      blocks.push({ kind: 'heading', level: title[1]?.length ?? 1, content: parseInline(words.trim()) });
      at += 1;
    } else if (rule.test(line)) {
      blocks.push({ kind: 'rule' });
      at += 1;
    } else if (depth < deepest && /^ {0,3}>/.test(line)) {
      const end = findLine(lines, at, (other) => !/^ {0,3}>/.test(other));
      const quoted = lines.slice(at, end).map((other) => other.replace(/^ {0,3}> ?/, ''));
      blocks.push({ kind: 'quote', blocks: parseBlocks(quoted, depth + 1) });
      at = end;
    } else if (depth < deepest && bullet.test(line)) {
      const list = readList(lines, at, depth);
      blocks.push(list.block);
      at = list.end;
    } else if (line.includes('|') && tableRule.test(lines[at + 1] ?? '')) {
      const end = findLine(lines, at + 2, (other) => !other.includes('|'));
      blocks.push({ kind: 'table', head: readCells(line), rows: lines.slice(at + 2, end).map(readCells) });
      at = end;
    } else {
      const end = findLine(lines, at + 1, startsBlock);
      blocks.push({ kind: 'paragraph', content: parseInline(lines.slice(at, end).join('\n').trim()) });
      at = end;
    }
  }
  return blocks;
}

function findLine(lines: readonly string[], from: number, wanted: (line: string, index: number) => boolean): number {
  let at = from;
  while (at < lines.length && !wanted(lines[at] ?? '', at)) at += 1;
  return at;
}

function startsBlock(line: string): boolean {
  return line.trim() === '' || [fence, heading, rule, bullet, /^ {0,3}>/].some((start) => start.test(line));
}

function readList(lines: readonly string[], from: number, depth: number): { readonly block: Block; readonly end: number } {
  const ordered = /^ *\d/.test(lines[from] ?? '');
  const items: (readonly Block[])[] = [];
  let at = from;
  for (let mark = bullet.exec(lines[at] ?? ''); mark && /\d/.test(mark[0]) === ordered; mark = bullet.exec(lines[at] ?? '')) {
    const inside = (mark[1]?.length ?? 0) + 2;
    // An item holds what is indented below it, and lines that simply run on.
    const end = findLine(lines, at + 1, (line, index) => {
      const indent = line.search(/\S/);
      return indent >= 0 && indent < inside && (startsBlock(line) || lines[index - 1]?.trim() === '');
    });
    const indentation = new RegExp(`^ {0,${mark[0].length}}`);
    const [first = '', ...others] = lines.slice(at, end);
    items.push(parseBlocks([first.slice(mark[0].length), ...others.map((line) => line.replace(indentation, ''))], depth + 1));
    at = end;
  }
  const start = ordered ? Number.parseInt(lines[from]?.trim() ?? '', 10) : undefined;
  return { block: { kind: 'list', start, items }, end: at };
}

function readCells(row: string): readonly (readonly Inline[])[] {
  const cells = row
    .trim()
    .replace(/^\|/, '')
    .replace(/(?<!\\)\|$/, '')
    .split(/(?<!\\)\|/);
  return cells.map((cell) => parseInline(cell.trim().replaceAll('\\|', '|')));
}
