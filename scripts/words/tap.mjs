/** node scripts/words/tap.mjs <book>: what a child sees who taps every word of a book, to be read through. */
import { load } from '../load.mjs';
import { root } from '../setup.mjs';

// The paths to the dictionary and the books are relative, so the script has to stand in the root
// before they are opened, wherever it was started from.
process.chdir(root);
const { Dictionary } = await load('backend/words/dictionary.ts');
const { Library } = await load('backend/library/library.ts');
const { meantHere } = await load('backend/words/meant-here.ts');
const { placeInStory } = await load('backend/words/word-places.ts');

const dictionary = new Dictionary('backend/words');
let tapped = 0;
let explained = 0;
for (const sentence of new Library('backend/books').get(process.argv[2]).story) {
  console.log(`\n${sentence.text}  ${sentence.explained['zh-Hans']}`);
  for (const word of sentence.words) {
    const meant = meantHere(dictionary, word.surfaceWord, placeInStory(sentence, word));
    tapped += 1;
    // Counted by what meantHere finds, not by what is printed: an entry whose list of senses is
    // empty counts as explained, though its line shows "?".
    if (meant) explained += 1;
    const [sense] = meant?.senses ?? [];
    console.log(`  ${word.surfaceWord.padEnd(14)} ${sense ? `${meant.entry.word}: ${sense.meaning['zh-Hans']}` : '?'}`);
  }
}
console.log(`\n${explained} of ${tapped} words are explained. Is each explained as it is meant?`);
