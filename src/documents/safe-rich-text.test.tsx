import { renderToStaticMarkup } from 'react-dom/server';
import { beforeAll, describe, expect, it } from 'vitest';
import { loadTexts, showTexts } from '../l10n/texts';
import { contentLinkPolicy } from './content-policy';
import { SafeRichTextBody } from './safe-rich-text';

const policy = contentLinkPolicy(['media.test'], ['https']);
const show = (text: string) => renderToStaticMarkup(<SafeRichTextBody text={text} policy={policy} onOpenLink={() => {}} />);

beforeAll(async () => {
  await showTexts('en');
  await loadTexts('engagement');
});

describe('a text from the service', () => {
  it('loads pictures from trusted hosts only', () => {
    const page = show('![Cat](https://media.test/cat.png) ![Spy](https://evil.com/pixel.png) ![Spy](//evil.com/pixel.png)');
    expect(page.match(/<img/g)).toHaveLength(1);
    expect(page).toContain('alt="Cat"');
  });

  it('is not shown at all when it holds HTML', () => {
    expect(show('Win **now** <img src=x onerror=alert(1)>')).toBe(
      '<p>The promotion description can&#x27;t be shown right now</p>',
    );
  });
});
