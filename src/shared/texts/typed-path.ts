/** A path as somebody has typed or pasted it. Windows and terminals put copied ones in quotation marks. */
export function readTypedPath(text: string): string {
  return text.trim().replace(/^(["'])(.*)\1$/, '$2');
}
