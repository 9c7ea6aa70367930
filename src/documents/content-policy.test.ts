import { describe, expect, it } from 'vitest';
import {
  trustedContentPolicy,
  contentLinkPolicy,
  isAllowedLinkTarget,
  isSafeRichText,
  isTrustedImageUrl,
} from './content-policy';

const policy = contentLinkPolicy([' *.Example.org', 'media.test', ''], ['HTTPS']);

describe('pictures in texts from the service', () => {
  it.each([
    ['https://cdn.example.org/a/B.PNG', true],
    ['HTTPS://MEDIA.test:443/a.webp?x=1#y', true],
    ['https://example.org/a.png', false],
    ['https://notexample.org/a.png', false],
    ['https://media.test.evil.com/a.png', false],
    ['http://cdn.example.org/a.png', false],
    ['https://user@cdn.example.org/a.png', false],
    ['https://evil.com\\@media.test/a.png', false],
    ['https://cdn.example.org/a.gif', false],
    ['https://cdn.example.org/a.png/more', false],
    ['https://cdn.example.org/a?b.png', false],
    ['/a.png', false],
  ])('%s → %s', (address, trusted) => {
    expect(isTrustedImageUrl(policy, address)).toBe(trusted);
  });

  it('come from our own hosts', () => {
    expect(isTrustedImageUrl(trustedContentPolicy('https://api.example.org/v1'), 'https://api.example.org/a.jpg')).toBe(true);
    expect(isTrustedImageUrl(trustedContentPolicy('nonsense'), 'https:///a.jpg')).toBe(false);
  });
});

describe('links in texts from the service', () => {
  it.each([
    ['/me', true],
    ['https://anywhere.com', true],
    ['//evil.com', false],
    ['/\\evil.com', false],
    ['/\t/evil.com', false],
    ['me', false],
    ['', false],
    ['mailto:a@b.c', false],
    ['javascript:alert(1)', false],
    ['java\nscript:alert(1)', false],
    ['https:', false],
    ['https:///path', false],
    ['https://me@anywhere.com', false],
  ])('%j → %s', (address, allowed) => {
    expect(isAllowedLinkTarget(policy, address)).toBe(allowed);
  });

  it('may use other schemes when the policy names them', () => {
    expect(isAllowedLinkTarget(contentLinkPolicy([], ['mailto']), 'mailto:help')).toBe(true);
  });
});

describe('rich text from the service', () => {
  it.each([
    ['Read **more** at [our site](https://a.cn), 2 < 3', true],
    ['a <b>bold</b> word', false],
    ['end </DIV >', false],
    ['< img src=x >', false],
    ['[Win](JavaScript :alert)', false],
    ['![Cat]( <DATA:text/html,x>)', false],
    ['[Win][1]\n\n[1]: vbscript:x', false],
    ['open JAVASCRIPT: or not', false],
    ['**Data:** 3 maggio', true],
    ['see http://a.cn', false],
    ['http://a.cn', false],
    ['git+http://a.cn and xhttp://a', true],
  ])('%j → %s', (text, safe) => {
    expect(isSafeRichText(text)).toBe(safe);
  });

  it.each(['<', '<a', '< ', ' ', 'data ', ']( '])('a long run of %j is judged in good time', (piece) => {
    const start = performance.now();
    isSafeRichText(`<${piece.repeat(200_000)}`);
    expect(performance.now() - start).toBeLessThan(1000);
  });
});
