import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

/** The rooms in their order, as the table in ARCHITECTURE.md has them. */
const [table = ''] = /^\| room \|.*(\n\|.*)+/m.exec(readFileSync('ARCHITECTURE.md', 'utf8')) ?? [];
const rooms = Array.from(table.matchAll(/^\| (`.*?) \|/gm), ([, names = '']) => names.match(/[a-z0-9-]+/g) ?? []).flat();

const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).map((file) => file.replaceAll('\\', '/'));

function importsOf(file: string): readonly string[] {
  const source = readFileSync(`src/${file}`, 'utf8');
  return Array.from(source.matchAll(/(?:from |import |import\()'(\.\.?\/[^']+)'/g), ([, path = '']) => path);
}

test('a room imports only from the rooms above it, and the app and its service know each other only by their contract', () => {
  const wrong = files
    .filter((file) => /\.tsx?$/.test(file))
    .flatMap((file) => {
      const [room = ''] = file.split('/');
      const place = rooms.indexOf(room);
      if (place < 0) return [`${room} is a room that the table in ARCHITECTURE.md doesn't have`];
      return importsOf(file).flatMap((path) => {
        const target = new URL(path, `file:///src/${file}`).pathname;
        if (target === '/package.json') return [];
        const other = rooms.indexOf(target.split('/')[2] ?? '');
        if (target.startsWith('/src/') && other >= 0 && other <= place) return [];
        return [`src/${file} imports ${path}. State the function you need; the room above or app hands it in.`];
      });
    });
  expect(wrong).toEqual([]);
});

test('every room is opened', () => {
  const opened = ['app/rooms.tsx', 'app/study-rooms.ts'].flatMap(importsOf).map((path) => path.replace('../', ''));
  const rest = files.map((file) => file.replace(/\.tsx?$/, '')).filter((file) => /^([a-z-]+)\/open-\1$/.test(file));
  expect(rest.filter((file) => !opened.includes(file))).toEqual([]);
});

test('every address has a page, and the app knows the door of each that comes later', () => {
  const sourceOf = (path: string) => readFileSync(`src/${path}`, 'utf8');
  const [, list = ''] = /^const addresses = \{\n(.*?)^\}/ms.exec(sourceOf('ui/addresses.ts')) ?? [];
  const names = Array.from(list.matchAll(/^ {2}(\w+):/gm), ([, name = '']) => name);
  expect(names.length).toBeGreaterThan(10);
  const opening = files.filter((file) => /(^|\/)open-[a-z-]+\.tsx?$/.test(file));
  const roomOf = (name: string) => opening.find((file) => sourceOf(file).includes(`${name}: page(`));
  expect(names.filter((name) => !roomOf(name))).toEqual([]);
  const later = Array.from(sourceOf('app/study-rooms.ts').matchAll(/^import \{.*'\.\.\/(.*)'/gm), ([, path]) => path);
  const comesLater = (name: string) => later.includes(roomOf(name)?.replace(/\.tsx?$/, ''));
  expect(names.filter((name) => comesLater(name) && !sourceOf('app/rooms.tsx').includes(`${name}: {`))).toEqual([]);
});
