/** Of a longer text, a whole turn may have only the beginning. */
const MIN_CUT_LENGTH = 1500;
/** Behind half an answer, which its own message lacks. */
const HALF_NOTE = /\n\n\[[^\]\n]* before its end\.\]$/;
const TIME = /^\[\d{4}-\d\d-\d\d \d\d:\d\d\] /gm;

/**
 * Whether what was kept of one side has this text, be it the only one or one of several. Many texts begin alike ("Put this letter
 * into simple words: …"), and "Yes" stands in many, so that only whole lines count.
 */
export function holdsText(kept: string, said: string): boolean {
  // Of most turns and messages it is so, and long conversations have thousands.
  const isBeginning = kept === said || (kept.length > MIN_CUT_LENGTH && said.startsWith(kept));
  return isBeginning || holdsLines(toLines(kept), toLines(said));
}

/** The same for whoever compares one text with many. */
export function holdsLines(kept: string, said: string): boolean {
  return kept.includes(said) || (kept.length > MIN_CUT_LENGTH && said.startsWith(kept.slice(0, -1)));
}

export function toLines(text: string): string {
  const lines = text.replace(HALF_NOTE, '').replace(TIME, '').split('\n');
  return `\n${lines.flatMap((line) => line.trim() || []).join('\n')}\n`;
}
