/** Of a longer text, a whole turn may have only the beginning. */
const MIN_CUT_LENGTH = 1500;
const TIME = /^\[\d{4}-\d\d-\d\d \d\d:\d\d\] /gm;

/**
 * Whether what was kept of one side has this text, be it the only one or one of several. Many texts begin alike ("Put this letter
 * into simple words: …"), and "Yes" stands in many, so that only whole lines count.
 */
export function holdsText(kept: string, said: string): boolean {
  const [all, part] = [toLines(kept), toLines(said)];
  return all.includes(part) || (all.length > MIN_CUT_LENGTH && part.startsWith(all.slice(0, -1)));
}

function toLines(text: string): string {
  const lines = text.replace(TIME, '').trim();
  return `\n${lines.replace(/\s*\n\s*/g, '\n')}\n`;
}
