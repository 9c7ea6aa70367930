/**
 * Hands a file to the app or folder that the user chooses. `text` goes along to apps that take one. Fails when the file
 * can't be handed over.
 */
export type ShareFile = (file: File, text: string) => Promise<void>;

/** Computers have a folder for downloads; phones ask the user where a file should go. */
export const browserShareFile: ShareFile = async (file, text) => {
  if (matchMedia('(pointer: coarse)').matches && navigator.canShare?.({ files: [file] })) {
    try {
      return await navigator.share({ files: [file], title: file.name, text });
    } catch (error) {
      // The user cancelled. After any other refusal, such as one after a long download, the file goes to the folder.
      if (error instanceof DOMException && error.name === 'AbortError') return;
    }
  }
  const address = URL.createObjectURL(file);
  Object.assign(document.createElement('a'), { href: address, download: file.name }).click();
  // The browser reads the file some time after the click.
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
};
