/** `**AB-01:** Text`, `## AB-02 — Text`, or a label alone on its line, which goes with the line. */
const LABEL =
  /^([ \t]*(?:#{1,6}[ \t]+)?)(?:\*\*AB-(?<bold>\d+)[ \t]*[:.]?\*\*|AB-(?<plain>\d+)(?=[ \t]*(?:[:—]|$)))[ \t:.—-]*(\n+)?/gim;

/** The same after the editor has made HTML of it. */
const HTML_LABEL =
  /(<(?:p|h[1-6])\b[^<>]*>\s*)(?:<(strong|b)>AB-(?<bold>\d+)\s*[:.]?<\/\2>|AB-(?<plain>\d+)(?=\s*[:—<]))[\s:.—-]*/gi;

/**
 * Takes out the labels by which models once planned texts in sections. They count from 01, or stand before each line: all
 * else is the name of a product or room, such as "## AB-200: the new valve".
 */
export function stripAtomicBlockLabels(draft: string | null | undefined): string {
  const text = draft ?? '';
  if (!isPlanned(text)) return text;
  return text
    .replace(LABEL, (_label, lead: string, _bold, _plain, lineEnd?: string) => (lineEnd ? '' : lead))
    .replace(HTML_LABEL, '$1');
}

function isPlanned(text: string): boolean {
  const labels = [...text.matchAll(LABEL), ...text.matchAll(HTML_LABEL)];
  const numbers = labels.map(({ groups }) => groups?.bold ?? groups?.plain);
  const isCounted = numbers.every((number, index) => Number(number) > Number(numbers[index - 1] ?? 0));
  const lines = text.split('\n').filter((line) => line.trim());
  return (numbers[0] === '01' && isCounted) || lines.every((line) => /^\s*(?:\*\*)?AB-\d/i.test(line));
}
