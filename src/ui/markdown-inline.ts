/** A piece of running text. */
export type Inline =
  | string
  | { readonly kind: 'strong' | 'emphasis' | 'struck'; readonly content: readonly Inline[] }
  | { readonly kind: 'code'; readonly text: string }
  | { readonly kind: 'link'; readonly target: string; readonly content: readonly Inline[] }
  | { readonly kind: 'image'; readonly source: string; readonly alternative: string }
  | { readonly kind: 'break' };

/** Deeper nesting than any text of ours has; what lies deeper is read as plain text. */
export const deepest = 8;

export function parseInline(text: string, depth = 0): readonly Inline[] {
  const content: Inline[] = [];
  const place: Place = { text, depth, endless: new Set() };
  let plain = '';
  let at = 0;
  while (at < text.length) {
    const { piece, end } = readers[text.charAt(at)]?.(place, at) ?? { piece: text.charAt(at), end: at + 1 };
    if (typeof piece === 'string') {
      plain += piece;
    } else {
      if (plain) content.push(plain);
      plain = '';
      content.push(piece);
    }
    at = end;
  }
  if (plain) content.push(plain);
  return content;
}

interface Place {
  readonly text: string;
  readonly depth: number;
  /** Marks that don't end in the rest of the text. Without this note, a long text full of them takes forever. */
  readonly endless: Set<string>;
}

/** What begins at a character, and where the text goes on; nothing when the character only means itself. */
type InlineReader = (place: Place, at: number) => { readonly piece: Inline; readonly end: number } | undefined;

const readers: Readonly<Record<string, InlineReader>> = {
  '\\': readEscape,
  ' ': readBlanks,
  '\n': readBlanks,
  '`': readCode,
  '[': readLink,
  '!': readLink,
  '<': readAddress,
  '*': readEmphasis,
  _: readEmphasis,
  '~': readEmphasis,
};

const escaped = /\\([!-/:-@[-`{-~])/g;

function readEscape({ text }: Place, at: number): ReturnType<InlineReader> {
  const next = text.charAt(at + 1);
  if (next === '\n') return { piece: { kind: 'break' }, end: at + 2 };
  return /[!-/:-@[-`{-~]/.test(next) ? { piece: next, end: at + 2 } : undefined;
}

const blanks = /[ \n]+/y;
const wide = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u303f\uff00-\uffef]/u;

function readBlanks({ text }: Place, at: number): ReturnType<InlineReader> {
  blanks.lastIndex = at;
  const gap = blanks.exec(text)?.[0] ?? '';
  const end = at + gap.length;
  if (!gap.includes('\n')) return { piece: gap, end };
  if (gap.startsWith('  ')) return { piece: { kind: 'break' }, end };
  return { piece: wide.test(text.charAt(at - 1)) && wide.test(text.charAt(end)) ? '' : ' ', end };
}

function readCode({ text, endless }: Place, at: number): ReturnType<InlineReader> {
  const mark = /^`+/.exec(text.slice(at, at + 20))?.[0] ?? '`';
  const start = at + mark.length;
  const end = endless.has(mark) ? -1 : text.indexOf(mark, start);
  if (end >= 0) return { piece: { kind: 'code', text: text.slice(start, end).trim() }, end: end + mark.length };
  endless.add(mark);
  return { piece: mark, end: start };
}

// The label may hold brackets, and so a picture.
const link =
  /^(!?)\[((?:\\.|[^[\]\\]|\[(?:\\.|[^[\]\\])*\](?:\([^()]*\))?)*)\]\([ \t]*(?:<([^<>\n]*)>|((?:\\.|[^\s()\\]|\([^\s()]*\))*))(?:\s+(?:"[^"]*"|'[^']*'))?[ \t]*\)/;

function readLink({ text, depth, endless }: Place, at: number): ReturnType<InlineReader> {
  if (depth >= deepest || endless.has('[')) return undefined;
  const found = link.exec(text.slice(at, at + 2000));
  if (!found) {
    if (!text.includes('](', at)) endless.add('[');
    return undefined;
  }
  const [whole, image, label = '', bracketed, bare = ''] = found;
  const address = (bracketed ?? bare).replace(escaped, '$1');
  const piece: Inline = image
    ? { kind: 'image', source: address, alternative: label }
    : { kind: 'link', target: address, content: parseInline(label, depth + 1) };
  return { piece, end: at + whole.length };
}

function readAddress({ text }: Place, at: number): ReturnType<InlineReader> {
  const address = /^<(https?:\/\/[^\s<>]+)>/.exec(text.slice(at, at + 2000))?.[1];
  return address ? { piece: { kind: 'link', target: address, content: [address] }, end: at + address.length + 2 } : undefined;
}

const emphases: Readonly<Record<string, 'strong' | 'emphasis' | 'struck'>> = {
  '**': 'strong',
  __: 'strong',
  '~~': 'struck',
  '*': 'emphasis',
  _: 'emphasis',
};

function readEmphasis({ text, depth, endless }: Place, at: number): ReturnType<InlineReader> {
  const first = text.charAt(at);
  const mark = text.charAt(at + 1) === first ? first + first : first;
  const start = at + mark.length;
  const kind = emphases[mark];
  if (kind && depth < deepest && !endless.has(mark) && canBegin(text, at, mark)) {
    const end = findEnd(text, start, mark);
    if (end) return { piece: { kind, content: parseInline(text.slice(start, end), depth + 1) }, end: end + mark.length };
    endless.add(mark);
  }
  return { piece: mark, end: start };
}

function canBegin(text: string, at: number, mark: string): boolean {
  return /\S/.test(text.charAt(at + mark.length)) && !isInWord(text, at - 1, mark);
}

function findEnd(text: string, start: number, mark: string): number | undefined {
  for (let at = start + 1; at < text.length; at += 1) {
    if (text.charAt(at) === '\\') at += 1;
    else if (text.startsWith(mark, at)) {
      // "**" inside "*…*" belongs to something stronger.
      if (mark.length === 1 && text.charAt(at + 1) === mark) at += 1;
      else if (/\S/.test(text.charAt(at - 1)) && !isInWord(text, at + mark.length, mark)) return at;
    }
  }
  return undefined;
}

/** Underscores inside of words are part of them. */
function isInWord(text: string, at: number, mark: string): boolean {
  return mark.startsWith('_') && /[\p{L}\p{N}]/u.test(text.charAt(at));
}
