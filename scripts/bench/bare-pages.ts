import { rm, writeFile } from 'node:fs/promises';
import type { App } from '../../e2e/app';

interface CatalogueEntry {
  readonly title: string;
  readonly coverUrl: string;
}

interface ReaderDocument {
  readonly revisionId: number;
  readonly content: {
    readonly pages: readonly {
      readonly imagePath: string;
      readonly imageWidth: number;
      readonly imageHeight: number;
      readonly sentences: readonly { readonly displayTextEn: string }[];
    }[];
  };
}

type Ask = <T>(path: string, headers?: Readonly<Record<string, string>>, body?: object) => Promise<T>;

/** Asks the service as a user who has just signed in. */
async function signIn(app: App): Promise<Ask> {
  const ask: Ask = async (path, headers = {}, body) => {
    const response = await fetch(app.address + path, {
      headers: { 'Content-Type': 'application/json', ...headers },
      ...(body ? { method: 'POST', body: JSON.stringify(body) } : {}),
    });
    return ((await response.json()) as { data: never }).data;
  };
  const phone = app.newPhone();
  await ask('/api/auth/sms/send', {}, { phone });
  const { code } = await ask<{ code: string }>(`/__test/sms/${phone}`);
  const { token } = await ask<{ token: string }>('/api/auth/sms/login', {}, { phone, code });
  return (path, headers, body) => ask(path, { Authorization: `Bearer ${token}`, ...headers }, body);
}

function documentOf(style: string, body: string): string {
  return `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Bare</title>
<style>body{margin:16px;font:24px sans-serif}img{display:block;width:100%;height:auto}${style}</style>${body}`;
}

/** The whole book, or as many pages as wanted, even if it has to start over for that. */
async function bookPage(ask: Ask, bookKey: string, wanted?: number): Promise<string> {
  const { revisionId, content } = await ask<ReaderDocument>(`/api/v2/fennostradas/${bookKey}/reader?contentLocale=en`);
  const pages = content.pages.slice(0, wanted);
  const length = wanted ?? pages.length;
  const { assets } = await ask<{ assets: readonly { url: string }[] }>(
    `/api/v1/fennostradas/${bookKey}/media/sign`,
    { 'If-Match': `"fennostrada-revision-${revisionId}"` },
    { assetRefs: pages.map(({ imagePath }) => imagePath) },
  );
  const contents = pages.map(({ imageWidth, imageHeight, sentences }, index) => {
    const texts = sentences.map(({ displayTextEn }) => `<p lang="en">${displayTextEn}</p>`).join('');
    return `<img src="${assets[index]?.url}" width="${imageWidth}" height="${imageHeight}">${texts}`;
  });
  const sections = Array.from(
    { length },
    (_, index) => `<section data-page="${index + 1}">${contents[index % contents.length]}</section>`,
  );
  return documentOf('', sections.join('\n'));
}

async function shelfPage(ask: Ask): Promise<string> {
  const books = await ask<readonly CatalogueEntry[]>('/api/v2/fennostradas?contentLocale=en');
  const covers = books.map(
    ({ title, coverUrl }) => `<a href="#"><img src="${coverUrl}" loading="lazy"><span lang="en">${title}</span></a>`,
  );
  const grid = 'section{display:grid;grid-template-columns:1fr 1fr;gap:16px;margin-top:420px}img{aspect-ratio:2/3}';
  return documentOf(grid, `<section data-level>${covers.join('\n')}</section>`);
}

const formPage = documentOf('button{padding:16px}', '<h1>Privacy</h1><p>May we begin?</p><button>Yes</button>');

/** What a developer would write by hand to show a book, a shelf or a form, and nothing else. */
export class BarePages {
  readonly form = '/bare-form.html';
  readonly book = '/bare-book.html';
  readonly longBook = '/bare-long-book.html';
  readonly shelf = '/bare-shelf.html';

  /** They lie beside the app, so that the same service sends them. */
  static async write(app: App, bookKey: string): Promise<BarePages> {
    const bare = new BarePages();
    const ask = await signIn(app);
    await writeFile(`dist/app${bare.book}`, await bookPage(ask, bookKey));
    await writeFile(`dist/app${bare.longBook}`, await bookPage(ask, bookKey, 60));
    await writeFile(`dist/app${bare.shelf}`, await shelfPage(ask));
    await writeFile(`dist/app${bare.form}`, formPage);
    return bare;
  }

  async remove(): Promise<void> {
    for (const page of [this.book, this.longBook, this.shelf, this.form]) await rm(`dist/app${page}`, { force: true });
  }
}
