/**
 * Copies a code, and says whether that has worked. Android refuses scripts its clipboard where it shows the app inside another
 * one. What is selected can be copied there.
 */
export async function copyCode(code: string, shown: HTMLElement | null): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(code);
    return true;
  } catch {
    if (shown) getSelection()?.selectAllChildren(shown);
    // Without the blank that makes it easy to read.
    const write = (event: ClipboardEvent) => {
      event.clipboardData?.setData('text/plain', code);
      event.preventDefault();
    };
    document.addEventListener('copy', write);
    const copied = document.execCommand('copy');
    document.removeEventListener('copy', write);
    return copied;
  }
}
