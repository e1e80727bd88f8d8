/** What stands before a picture that is no place in the text: a bullet, or another picture once more for old programs. */
const BESIDE_TEXT = /\\(?:nonshppict|listpicture)\s*$/;

/**
 * The pictures of a text as office programs copy it, in their order. Null stands for those that no browser shows. Their
 * HTML has nothing but the names of files, which no page may read.
 */
export function readRtfImages(rtf: string): (File | null)[] {
  return Array.from(rtf.matchAll(/\{\\pict\b/g))
    .filter(({ index }) => !BESIDE_TEXT.test(rtf.slice(Math.max(0, index - 20), index)))
    .map(({ 0: { length }, index }) => readPicture(readGroup(rtf, index + length)));
}

/** What stands in a group itself, without the groups in it. */
function readGroup(rtf: string, start: number): string {
  const braces = /[{}]/g;
  braces.lastIndex = start;
  let own = '';
  let from = start;
  for (let depth = 1; depth > 0; ) {
    const brace = braces.exec(rtf);
    if (!brace) break;
    if (depth === 1) own += rtf.slice(from, brace.index);
    depth += brace[0] === '{' ? 1 : -1;
    from = brace.index + 1;
  }
  return own;
}

function readPicture(group: string): File | null {
  const [, format] = /\\(png|jpeg)blip/.exec(group) ?? [];
  const digits = group.replace(/\\[a-z]+-?\d* ?|\s/g, '');
  if (!format || !digits || /[^\da-f]/i.test(digits)) return null;
  const bytes = new Uint8Array(digits.length / 2);
  for (let index = 0; index < bytes.length; index++) {
    bytes[index] = Number.parseInt(digits.slice(index * 2, index * 2 + 2), 16);
  }
  return new File([bytes], `image.${format}`, { type: `image/${format}` });
}
