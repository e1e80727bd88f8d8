/** Capitalised words that begin sentences without being names. */
export const COMMON_SENTENCE_OPENERS = new Set(
  (
    'A An I The We You It This That These Those My Your Our Their Its His Her When Where How Why What Who Whose Which ' +
    'If Then Or But And So For As In On At By To From Of With About Under Over Above Below Please Yes No Maybe Just ' +
    'Only Even Now Today Here There Both Either Neither One Some Many Most All Any Each Every Such Will Would Should ' +
    'Could Can May Might Must Shall Do Does Did Done Be Been Being Is Are Was Were Has Have Had'
  ).split(' '),
);

/** The names in a brief, as far as capitals tell: keywords that contain one would find only that brand. */
export function extractProperNounsFromBrief(briefText: string | null | undefined): string[] {
  const words = (briefText ?? '').match(/\b[A-Z][A-Za-z][A-Za-z\d]+\b/g) ?? [];
  return [...new Set(words)].filter((word) => !COMMON_SENTENCE_OPENERS.has(word));
}
