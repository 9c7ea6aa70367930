import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { unbroken } from './word-button';

test('a line never ends between a word and the signs around it, and may end at every blank', () => {
  const word = (text: string) => <b key={text}>{text}</b>;
  const parts = ['“', word('Hop'), ', ', word('hop'), '!” ', word('says'), ' ', word('Dot')];
  const lines = renderToStaticMarkup(unbroken(parts))
    .replaceAll(/<span[^>]*>/g, '[')
    .replaceAll('</span>', ']');
  expect(lines).toBe('[“<b>Hop</b>,] [<b>hop</b>!”] [<b>says</b>] [<b>Dot</b>]');
});
