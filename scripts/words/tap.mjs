/** node scripts/words/tap.mjs <book>: what a child sees who taps every word of a book, to be read through. */
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

const root = fileURLToPath(new URL('../..', import.meta.url));
process.chdir(root);
const load = async (file) =>
  (await runnerImport(join(root, 'backend', file), { configFile: false, root, logLevel: 'error' })).module;
const { Dictionary } = await load('words/dictionary.ts');
const { Library } = await load('library/library.ts');
const { meantHere } = await load('words/meant-here.ts');
const { placeInStory } = await load('words/word-places.ts');

const dictionary = new Dictionary('backend/words');
let tapped = 0;
let explained = 0;
for (const sentence of new Library('backend/books').get(process.argv[2]).story) {
  console.log(`\n${sentence.text}  ${sentence.explained['zh-Hans']}`);
  for (const word of sentence.words) {
    const meant = meantHere(dictionary, word.surfaceWord, placeInStory(sentence, word));
    tapped += 1;
    if (meant) explained += 1;
    const [sense] = meant?.senses ?? [];
    console.log(`  ${word.surfaceWord.padEnd(14)} ${sense ? `${meant.entry.word}: ${sense.meaning['zh-Hans']}` : '?'}`);
  }
}
console.log(`\n${explained} of ${tapped} words are explained. Is each explained as it is meant?`);
