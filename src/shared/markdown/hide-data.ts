const DATA = /data:image\/[\w.+-]+;base64,/gi;
const END = /[^\w+/=]/g;
/** Shorter pictures may stay in the text: patterns read them quickly enough. */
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
    // The last letters of a picture may read as the beginning of another address.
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

/** Of any length, a careless text could take minutes. */
const PICTURE =
  /!\[([^\]\n]{0,500})\]\(<?data:hidden\/\d+[^)\n]{0,500}\)|<img\b[^<>]{0,500}\bdata:hidden\/\d+[^<>]{0,500}>/g;

/**
 * A text whose words alone are wanted, without the bytes of the pictures in it: a photo on top of an exported page would
 * take the place of all that was written below.
 */
export function nameHeldPictures(markdown: string): string {
  return hideData(markdown)
    .text.replace(PICTURE, (picture, name?: string) => name ?? /\balt="([^"]*)"/.exec(picture)?.[1] ?? '')
    .replace(/data:hidden\/\d+/g, '');
}
