/**
 * Signs around whole words. A sum as in "5*3*2", a name from a program as in "__init__" and a code as in "__4711__" have the
 * same ones for another reason. Where a text was cut, the second sign may be missing.
 */
const EMPHASIS =
  /(?<![\p{L}\p{N}*_`\\])(?!__[a-z]+(?:_[a-z]+)*__)(\*\*|__|\*|_)(?=\p{L})((?:(?!\1)[^\n`])+?)(?:(?<!\s)\1(?![\p{L}\p{N}*_])|(?=…$))/gu;

/** What somebody has typed, without the signs that only stress words. All others may mean what they are. */
export function withoutEmphasis(text: string): string {
  // One may stand within the other.
  return text.replace(EMPHASIS, '$2').replace(EMPHASIS, '$2');
}
