export type ReflectionVerdict = {
  /** The reflection without its last line. */
  body: string;
  /** Lumora would now see something about herself differently. */
  dissent: boolean;
  /** False where the last line is missing, which counts as "no". */
  declared: boolean;
};

const VERDICT_LINE = /(?:^|\n)[ \t*]*Revision-worthy dissent:[\s*]*(yes|no)[\s.*]*$/i;

export function parseReflectionVerdict(text: string): ReflectionVerdict {
  const match = VERDICT_LINE.exec(text);
  if (!match) return { body: text, dissent: false, declared: false };
  return {
    body: text.slice(0, match.index).trim(),
    dissent: match[1]!.toLowerCase() === 'yes',
    declared: true,
  };
}
