/**
 * Hands a file to whatever the user chooses: another app, or a folder. `text` goes along to apps that take one. Fails
 * when that can't be done.
 */
export type ShareFile = (file: File, text: string) => Promise<void>;

/** Computers have a folder for what is downloaded, phones a sheet that asks where it should go. */
export const browserShareFile: ShareFile = async (file, text) => {
  if (matchMedia('(pointer: coarse)').matches && navigator.canShare?.({ files: [file] })) {
    try {
      return await navigator.share({ files: [file], title: file.name, text });
    } catch (error) {
      // The user thought better of it. Any other refusal, such as after a long download, leaves the folder.
      if (error instanceof DOMException && error.name === 'AbortError') return;
    }
  }
  const address = URL.createObjectURL(file);
  Object.assign(document.createElement('a'), { href: address, download: file.name }).click();
  // A browser reads the file some time after the press.
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
};
