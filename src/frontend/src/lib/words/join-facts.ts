import { hasRightToLeft } from '#shared/texts/text-direction.js';

const [ISOLATE, END] = ['\u2068', '\u2069'];

/** Facts in one line, such as "Harbour trip · 6 questions". What is empty is left out. */
export function joinFacts(...facts: (string | false | null | undefined)[]): string {
  return facts
    .filter((fact) => typeof fact === 'string' && fact !== '')
    .map((fact) => isolate(fact as string))
    .join(' · ');
}

/**
 * For a name or text of the user's within a longer line: a number behind an Arabic or Hebrew one would else be shown in the
 * midst of it.
 */
export function isolate(text: string): string {
  return hasRightToLeft(text) ? ISOLATE + text + END : text;
}
