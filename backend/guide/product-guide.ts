/*
 * Answers one route with a guide in Markdown, picked by the `language` query from texts that are
 * bundled with the code. A hash of the text goes along as its revision, so it changes exactly when
 * the text does.
 */
import { createHash } from 'node:crypto';
import { Hono } from 'hono';
import { answer } from '../server/answers';
import en from './en.md?raw';
import es from './es.md?raw';
import it from './it.md?raw';
import ja from './ja.md?raw';
import ptBR from './pt-BR.md?raw';
import zhHant from './zh-Hant.md?raw';
import zh from './zh.md?raw';

const english = { language: 'en', title: 'Parent guide', body: en };

const guides = [
  { language: 'zh', title: '家长指南', body: zh },
  english,
  { language: 'ja', title: '保護者ガイド', body: ja },
  { language: 'es', title: 'Guía para familias', body: es },
  { language: 'zh-Hant', title: '家長指南', body: zhHant },
  { language: 'it', title: 'Guida per i genitori', body: it },
  { language: 'pt-BR', title: 'Guia para responsáveis', body: ptBR },
];

/** How guardians and children use the app together. For other languages the answer is the English guide, marked as such. */
export function productGuide(): Hono {
  return new Hono().get('/api/v1/product-guide', (c) => {
    const language = c.req.query('language') ?? 'zh';
    // The match is exact: without a query the answer is `zh`, while `fr`, `pt` or an empty value
    // get English, with `en` as the language.
    const guide = guides.find((other) => other.language === language) ?? english;
    const revision = createHash('sha256').update(guide.body).digest('hex');
    return answer(c, { ...guide, format: 'markdown', revision, assets: {} });
  });
}
