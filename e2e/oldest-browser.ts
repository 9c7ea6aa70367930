/**
 * Takes from a browser what the oldest ones of README.md lack, so that a walk notices what the app can't do there. Runs in the
 * page before the app. The functions of the language itself are known to the type check (`lib` in tsconfig.json).
 */
export function growOld(): void {
  const younger: readonly (readonly [object, ...string[]])[] = [
    [AbortSignal, 'any'],
    [Document.prototype, 'caretPositionFromPoint', 'startViewTransition'],
    [Element.prototype, 'checkVisibility', 'getHTML', 'setHTMLUnsafe'],
    [HTMLDialogElement.prototype, 'requestClose'],
    [HTMLElement.prototype, 'hidePopover', 'showPopover', 'togglePopover'],
    [Response, 'json'],
    [Response.prototype, 'bytes'],
    [URL, 'canParse', 'parse'],
    [URLSearchParams.prototype, 'size'],
  ];
  for (const [owner, ...names] of younger) for (const name of names) Reflect.deleteProperty(owner, name);
}
