const DATA = /data:image\/[\w.+-]+;base64,/gi;
const END = /[^\w+/=]/g;
/** Short ones do not matter. */
const SHORTEST_HIDDEN = 1000;

/**
 * Puts a short address in the place of each picture that a text holds: patterns that read the text would fail at a photo of
 * some megabytes, or take seconds.
 */
export function hideData(text: string): { text: string; restore(part: string): string } {
  const hidden: string[] = [];
  let visible = '';
  let position = 0;
  for (const { index } of text.matchAll(DATA)) {
    // A picture's own letters may begin another address.
    if (index < position) continue;
    const start = text.indexOf(',', index) + 1;
    END.lastIndex = start;
    const end = END.exec(text)?.index ?? text.length;
    if (end - start < SHORTEST_HIDDEN) continue;
    visible += `${text.slice(position, index)}data:hidden/${hidden.length}`;
    hidden.push(text.slice(index, end));
    position = end;
  }
  if (hidden.length === 0) return { text, restore: (part) => part };
  return {
    text: visible + text.slice(position),
    restore: (part) => part.replace(/data:hidden\/(\d+)/g, (written, number) => hidden[number] ?? written),
  };
}
