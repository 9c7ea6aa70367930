import { describe, expect, it } from 'vitest';
import { parseMarkdown, type Block } from './markdown';
import { parseInline, type Inline } from './markdown-inline';

/** Short forms that can be read at a glance. */
function brief(content: readonly Inline[]): string {
  const forms = { strong: 'b', emphasis: 'i', struck: 's' } as const;
  return content
    .map((piece) => {
      if (typeof piece === 'string') return piece;
      if (piece.kind === 'break') return '<br>';
      if (piece.kind === 'code') return `<code ${piece.text}>`;
      if (piece.kind === 'image') return `<img ${piece.source} ${piece.alternative}>`;
      if (piece.kind === 'link') return `<a ${piece.target} ${brief(piece.content)}>`;
      return `<${forms[piece.kind]} ${brief(piece.content)}>`;
    })
    .join('');
}

function outline(blocks: readonly Block[]): unknown {
  return blocks.map((block) => {
    if (block.kind === 'heading') return `h${block.level} ${brief(block.content)}`;
    if (block.kind === 'paragraph') return brief(block.content);
    if (block.kind === 'list') return { [block.start === undefined ? 'ul' : `ol ${block.start}`]: block.items.map(outline) };
    if (block.kind === 'quote') return { quote: outline(block.blocks) };
    if (block.kind === 'code') return `code ${block.text}`;
    if (block.kind === 'table') return { head: block.head.map(brief), rows: block.rows.map((row) => row.map(brief)) };
    return 'rule';
  });
}

describe('running text', () => {
  it.each([
    ['a **b *c* d** e', 'a <b b <i c> d> e'],
    ['**重要。**请阅读', '<b 重要。>请阅读'],
    ['snake_case_name and _this_', 'snake_case_name and <i this>'],
    ['2 * 3 * 4, 5*', '2 * 3 * 4, 5*'],
    ['~~old~~ \\*kept\\* `*code*`', '<s old> *kept* <code *code*>'],
    ['[terms](/terms "Terms") and <https://a.cn/b>', '<a /terms terms> and <a https://a.cn/b https://a.cn/b>'],
    ['[wiki](https://a.cn/x_(y)) ok', '<a https://a.cn/x_(y) wiki> ok'],
    ['![a cat](cat.png) [![in](i.png)](/go)', '<img cat.png a cat> <a /go <img i.png in>>'],
    ['one\ntwo  \nthree', 'one two<br>three'],
    ['我们的\n故事 and\nmore', '我们的故事 and more'],
    ['<b onclick="x()">hi</b>', '<b onclick="x()">hi</b>'],
    ['[not a link] (here)', '[not a link] (here)'],
  ])('%s', (source, expected) => {
    expect(brief(parseInline(source))).toBe(expected);
  });
});

describe('documents', () => {
  it('reads headings, lists in lists, quotes, tables, code and rules', () => {
    const source = `# Title #
Runs on
over lines.
## 1. Second
- one
  - deep
    more
- two

  with a second paragraph

3. three
4. four
run on
> quoted
> - list

| Word | 意思 |
|:--|---|
| cat \\| dog | **猫** |

***
\`\`\`js
# no heading
\`\`\`
end`;
    expect(outline(parseMarkdown(source))).toEqual([
      'h1 Title',
      'Runs on over lines.',
      'h2 1. Second',
      {
        ul: [
          ['one', { ul: [['deep more']] }],
          ['two', 'with a second paragraph'],
        ],
      },
      { 'ol 3': [['three'], ['four run on']] },
      { quote: ['quoted', { ul: [['list']] }] },
      { head: ['Word', '意思'], rows: [['cat | dog', '<b 猫>']] },
      'rule',
      'code # no heading',
      'end',
    ]);
  });

  it.each(['**a ', '*a _b ', '[a', '[a](', '![', '`a ``b ', '> ', '- ', '<a', '1. > - '])(
    'a long run of "%s" is read in good time',
    (piece) => {
      const start = performance.now();
      parseMarkdown(piece.repeat(50_000 / piece.length));
      parseMarkdown(`${piece}\n`.repeat(50_000 / piece.length));
      expect(performance.now() - start).toBeLessThan(2000);
    },
  );
});
