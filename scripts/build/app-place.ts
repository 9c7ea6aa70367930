/** Where the app is going to be, in `index.html`: what a start needs first stands right beside it. */
export const appPlace = '<div id="app"></div>';
