/** README.md names them, and `index.html` turns older ones away. What they lack is in `src/platform/older-browsers.ts`. */
export const oldestBrowsers = ['chrome111', 'firefox121', 'safari16.4'];
