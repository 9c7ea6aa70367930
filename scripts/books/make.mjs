/**
 * node scripts/books/make.mjs <key>          checks the text, then makes the pictures and recordings that are out of date
 * node scripts/books/make.mjs <key> --check  only checks the text
 */
import { createHash } from 'node:crypto';
import { readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { load } from '../load.mjs';
import { drawingsOf, folderOf, readBook } from './book.mjs';
import { recordBook, recordingInputs } from './record.mjs';
import { recordScenes, sceneInputs } from './record-scenes.mjs';
import { renderPictures } from './render.mjs';

const [key, ...options] = process.argv.slice(2);
if (key === undefined) throw new Error('Which book? node scripts/books/make.mjs <key>');
const folder = folderOf(key);
const { readSource } = await load('backend/library/book-format.ts');
const book = readSource(await readBook(key));
const { checkBook } = await load('backend/library/check-book.ts');

const faults = checkBook(key, book);
if (faults.length > 0) {
  console.error(faults.join('\n'));
  process.exit(1);
}
if (options.includes('--check')) process.exit(0);

/** File → hash of what it was made from. A file is made again only when that has changed. */
const madeFile = join(folder, 'made.json');
const made = await readJson(madeFile, {});
const hash = (text) => createHash('sha256').update(text).digest('hex').slice(0, 16);
const remember = (name, inputs) => {
  made[name] = inputs;
  return writeFile(madeFile, `${JSON.stringify(Object.fromEntries(Object.entries(made).sort(([a], [b]) => a.localeCompare(b))), null, 2)}\n`);
};

const sounds = await readJson(join(folder, 'sounds.json'), {});
const spoken = hash(recordingInputs(book, sounds));
if (made.recordings !== spoken) {
  console.log((await recordBook(book, folder, sounds)).join('\n'));
  delete made.scenes;
  await remember('recordings', spoken);
}
const scenes = hash(sceneInputs(book, sounds));
if (made.scenes !== scenes) {
  console.log((await recordScenes(book, folder, sounds)).join('\n'));
  await remember('scenes', scenes);
}

const drawings = (await drawingsOf(key, book.pages.length)).map((drawing) => ({ ...drawing, file: join(folder, 'pictures', `${drawing.name}.webp`) }));
const changed = drawings.filter(({ name, svg }) => made[name] !== hash(svg));
if (changed.length > 0) {
  console.log(`${changed.length} pictures …`);
  console.log((await renderPictures(changed)).map(({ name, size }) => `${name}  ${Math.round(size / 1000)} KB`).join('\n'));
  for (const { name, svg } of changed) await remember(name, hash(svg));
}
for (const name of await readdir(join(folder, 'pictures'))) {
  if (!drawings.some((drawing) => name === `${drawing.name}.webp`)) await rm(join(folder, 'pictures', name));
}

async function readJson(file, otherwise) {
  try {
    return JSON.parse(await readFile(file, 'utf8'));
  } catch (error) {
    if (error.code === 'ENOENT') return otherwise;
    throw error;
  }
}
