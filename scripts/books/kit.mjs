/** All a book's drawings need: see paper.mjs (cutting, gluing, light), face.mjs (moods) and scenery.mjs (places, things). */
export * from './paper.mjs';
export * from './face.mjs';
export * from './scenery.mjs';
