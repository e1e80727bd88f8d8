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
