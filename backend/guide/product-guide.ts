import { createHash } from 'node:crypto';
import { Hono } from 'hono';
import { answer } from '../server/answers';
import en from './en.md?raw';
import zh from './zh.md?raw';

const guides = [
  { language: 'zh', title: '家长指南', body: zh },
  { language: 'en', title: 'Parent guide', body: en },
].map((guide) => ({ ...guide, format: 'markdown', revision: createHash('sha256').update(guide.body).digest('hex'), assets: {} }));

/** How guardians and children use the app together. Who asks for another language gets the English guide, marked as such. */
export function productGuide(): Hono {
  return new Hono().get('/api/v1/product-guide', (c) => {
    const language = c.req.query('language') ?? 'zh';
    return answer(c, guides.find((guide) => guide.language === language) ?? guides[1]);
  });
}
