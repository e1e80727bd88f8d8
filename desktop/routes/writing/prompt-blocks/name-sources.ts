import { parseUrl } from '../../../security/trusted-url.js';

type NamedSource = { label?: string | null; sourceUrl?: string | null };

/** What a source itself says, which may have numbers of its own. */
const QUOTED = /"[^"]*"|“[^”]*”|„[^“”]*[“”]|«[^»]*»/;
/** As in "[2]", "(Source 2)" or "sources 1 and 3". */
const CITED =
  /(?<![\p{L}\p{N}])(?:(?:sources?\s*(?:no\.?\s*|number\s*|#)?)?\[(?:source\s*)?#?\d+(?:\s*[,;&]\s*#?\d+)*\](?!\()|sources?\s+(?:no\.?\s*|number\s+|#)?\d+(?:(?:\s*,\s*|\s+and\s+|\s*&\s*)\d+)*(?![\p{L}\p{N}%]|[.,]\d))/u;
const MENTION = new RegExp(`${QUOTED.source}|${CITED.source}`, 'giu');
/** As in "2: “We have lost four ships”". */
const FIRST_NUMBER = /^\(?#?(\d+)\)?(?=\s*[:–—]|\s*,?\s+["“„«])/;

/**
 * Calls sources by their names. Models call them by their numbers in the prompt, which no user sees, and which are others as
 * soon as a source is added.
 */
export function nameSources(text: string, sources: readonly NamedSource[]): string {
  return text
    .replace(FIRST_NUMBER, (mention) => nameNumbers(mention, sources))
    .replace(MENTION, (mention) => (/^["“„«]/.test(mention) ? mention : nameNumbers(mention, sources)));
}

function nameNumbers(mention: string, sources: readonly NamedSource[]): string {
  const cited = Array.from(mention.matchAll(/\d+/g), ([number]) => sources[Number(number) - 1]);
  const isKnown = cited.every((source) => source !== undefined);
  return isKnown ? cited.map((source) => `“${nameOf(source)}”`).join(', ') : mention;
}

function nameOf({ label, sourceUrl }: NamedSource): string {
  return label?.trim() || parseUrl(sourceUrl)?.hostname || 'Untitled source';
}
