/**
 * node scripts/books/look.mjs <key> [cover] [3] [4] …   draws a book's pictures as PNG files into the temporary folder,
 * with a contact sheet when it draws them all; changes nothing in the book. Edges are a little rougher than in the finished pictures.
 */
import { execFileSync } from 'node:child_process';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { drawingsOf, readBook } from './book.mjs';
import { renderPictures } from './render.mjs';

const [key, ...wanted] = process.argv.slice(2);
if (key === undefined) throw new Error('Which book? node scripts/books/look.mjs <key> [pages]');
const names = wanted.map((name) => (name === 'cover' ? name : `page-${name.padStart(2, '0')}`));
const folder = join(tmpdir(), 'books', key);
const all = await drawingsOf(key, (await readBook(key)).pages.length);
const drawings = all.filter(({ name }) => names.length === 0 || names.includes(name)).map((drawing) => ({ ...drawing, draft: true, file: join(folder, `${drawing.name}.webp`), png: join(folder, `${drawing.name}.png`) }));
for (const { name, size } of await renderPictures(drawings)) console.log(`${join(folder, `${name}.png`)}  ${Math.round(size / 1000)} KB as WebP`);

if (names.length === 0) {
  const columns = 4;
  const tiles = drawings.flatMap(({ png }) => ['-i', png]);
  const scaled = drawings.map((_, i) => `[${i}]scale=480:360:force_original_aspect_ratio=decrease,pad=496:376:-1:-1:white[t${i}]`).join(';');
  const places = drawings.map((_, i) => `${(i % columns) * 496}_${Math.floor(i / columns) * 376}`).join('|');
  const sheet = join(folder, 'sheet.png');
  execFileSync('ffmpeg', ['-v', 'error', '-y', ...tiles, '-filter_complex', `${scaled};${drawings.map((_, i) => `[t${i}]`).join('')}xstack=inputs=${drawings.length}:layout=${places}:fill=white`, '-frames:v', '1', sheet]);
  console.log(sheet);
}
