export interface DocumentOutline {
  /** What stands before the first section; the whole text when there is none. */
  readonly introduction: string;
  readonly sections: readonly DocumentSection[];
}

export interface DocumentSection {
  readonly title: string;
  /** Its Markdown, heading included. */
  readonly text: string;
}

/** Cuts a text at its headings of the second level. Those in a block of code are no headings. */
export function outlineOf(markdown: string): DocumentOutline {
  const lines = markdown.split('\n');
  const starts: { readonly line: number; readonly title: string }[] = [];
  let endOfCode: RegExp | undefined;
  for (const [line, source] of lines.entries()) {
    const fence = /^[ \t]{0,3}(`{3,}|~{3,})/.exec(source)?.[1];
    if (endOfCode) {
      if (endOfCode.test(source)) endOfCode = undefined;
    } else if (fence) {
      endOfCode = new RegExp(`^[ \\t]{0,3}${fence.charAt(0)}{${fence.length},}[ \\t]*$`);
    } else {
      const title = titleText(/^##[ \t]+(.+?)(?:[ \t]+#+[ \t]*)?$/.exec(source)?.[1] ?? '');
      if (title) starts.push({ line, title });
    }
  }
  const cut = (from: number, to?: number) => lines.slice(from, to).join('\n');
  return {
    introduction: cut(0, starts[0]?.line),
    sections: starts.map(({ line, title }, index) => ({ title, text: cut(line, starts[index + 1]?.line) })),
  };
}

/** A heading as plain words. */
function titleText(heading: string): string {
  return heading
    .replace(/!\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replace(/\[([^\]]+)\]\([^)]*\)/g, '$1')
    .replace(/<[^>]+>/g, '')
    .replace(/[`*_~]/g, '')
    .trim();
}
