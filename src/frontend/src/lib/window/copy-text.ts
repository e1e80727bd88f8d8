/** Whether the text is on the clipboard now. */
export async function copyText(
  text: string,
  failureNote = 'The clipboard cannot be written:',
): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch (error) {
    console.warn(failureNote, error);
    return false;
  }
}

/** Programs that know no formatting get the plain text, and so does everybody where the browser allows only that. */
export async function copyRichText(html: string | Promise<string>, plain: string): Promise<boolean> {
  try {
    const item = new ClipboardItem({
      'text/html': Promise.resolve(html).then((text) => new Blob([text], { type: 'text/html' })),
      'text/plain': new Blob([plain], { type: 'text/plain' }),
    });
    await navigator.clipboard.write([item]);
    return true;
  } catch {
    return copyText(plain);
  }
}
