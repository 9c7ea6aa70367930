/** Where the app is going to be, in `index.html`: what a start needs first stands right behind it. */
export const appPlace = '<div id="app"></div>';
