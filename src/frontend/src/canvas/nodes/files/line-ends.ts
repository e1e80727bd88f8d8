const LINE_END = /\r\n?|\n/g;

/** Text boxes know no other line end than "\n". */
export function withPlainEnds(text: string): string {
  return text.replace(LINE_END, '\n');
}

/** That of the first line. */
export function findLineEnd(text: string): string {
  return text.match(LINE_END)?.[0] ?? '\n';
}

/** A text as it was changed in a text box. The lines that nobody has touched keep their ends, and others get this one. */
export function keepLineEnds(before: string, changed: string, lineEnd: string): string {
  const old = splitLines(before);
  const young = splitLines(changed);
  const shorter = Math.min(old.length, young.length);
  const isSame = (line = '', other = '') => withPlainEnds(line) === other;
  let start = 0;
  while (start < shorter && isSame(old[start], young[start])) start++;
  let end = 0;
  while (end < shorter - start && isSame(old.at(-1 - end), young.at(-1 - end))) end++;
  const touched = young.slice(start, young.length - end).map((line) => line.replace('\n', lineEnd));
  return [...old.slice(0, start), ...touched, ...old.slice(old.length - end)].join('');
}

/** Each with its end. */
function splitLines(text: string): string[] {
  return text.split(/(?<=\n|\r(?!\n))/);
}
