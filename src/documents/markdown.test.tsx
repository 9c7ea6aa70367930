import { renderToStaticMarkup } from 'react-dom/server';
import { describe, expect, test } from 'vitest';
import { MarkdownView } from './markdown-view';

/** The page without the element that surrounds every text. */
function show(text: string, showImage = (source: string) => source.endsWith('.png')): string {
  const page = renderToStaticMarkup(<MarkdownView text={text} onOpenLink={() => {}} showImage={showImage} />);
  return page.replace(/^<div class="[^"]*">|<\/div>$| (?:class|type|rel|loading|referrerPolicy)="[^"]*"/g, '');
}

test.each([
  ['a **b *c* d** e', '<p>a <strong>b <em>c</em> d</strong> e</p>'],
  ['**重要。**请阅读~~旧。~~新', '<p><strong>重要。</strong>请阅读<s>旧。</s>新</p>'],
  ['snake_case_name, 2 * 3 * 4', '<p>snake_case_name, 2 * 3 * 4</p>'],
  ['one\ntwo  \nthree', '<p>one\ntwo<br/>three</p>'],
  ['我们的\n故事 and\nmore', '<p>我们的故事 and\nmore</p>'],
  [
    '[terms](/terms "Terms"), [more][1]\n\n[1]: https://a.cn/b',
    '<p><a href="/terms">terms</a>, <a href="https://a.cn/b">more</a></p>',
  ],
  ['![a cat](cat.png) ![spy](pixel.gif)', '<p><img src="cat.png" alt="a cat"/> </p>'],
  ['3. three\n   - deep\n4. four', '<ol start="3"><li><p>three</p><ul><li><p>deep</p></li></ul></li><li><p>four</p></li></ol>'],
  [
    '| Word |\n|:--|\n| cat \\| dog |',
    '<div><table><thead><tr><th>Word</th></tr></thead><tbody><tr><td>cat | dog</td></tr></tbody></table></div>',
  ],
])('%j', (text, page) => {
  expect(show(text)).toBe(page);
});

test('HTML and script addresses never become part of the page', () => {
  const page = show(
    '<script>a()</script> [go](javascript:a()) [go](JAVA\\script:a()) [go](data:text/html,x) <img src=x onerror=a()>\n\n<div onclick="a()">\n&lt;b&gt;',
  );
  expect(page).not.toMatch(/<(?!\/?(?:p|button)\b)/);
  expect(page).not.toMatch(/href|src=(?!x onerror)/);
});

describe('a text that was made to be slow is read in good time', () => {
  test.each(['**a ', '*a _b ', '_a*', '[a', '[a](', '[a](b) and ', '![', '`a ``b ', '> ', '- ', '<a', '1. > - ', '- a\n> '])(
    '%j',
    (piece) => {
      const start = process.cpuUsage();
      show(`See [${piece.repeat(2000 / piece.length)}`);
      show(`${piece}\n`.repeat(2000 / piece.length));
      show(piece.repeat(2000 / piece.length));
      // Processor time in microseconds, because the clock also counts the other work of a busy machine.
      expect(process.cpuUsage(start).user).toBeLessThan(3_000_000);
    },
  );
});
