import { parseUrl } from '../../../security/trusted-url.js';

type NamedSource = { label?: string | null; sourceUrl?: string | null };

/** What a source itself says, which may have numbers of its own. */
const QUOTED =
  /"[^"]*"|“[^”]{0,5000}”|„[^“”]{0,5000}[“”]|«[^»]{0,5000}»|(?<![\p{L}\p{N}])['‘][^\n]{1,1000}?['’](?![\p{L}\p{N}])/u;
/** As in "[2]" or "source [1, 3]". */
const BRACKETED = /(?<![\p{L}\p{N}])(?:sources?\s*)?\[(?:sources?\s*)?#?\d+(?:\s*[,;&]\s*#?\d+)*\](?!\()/u;
/** As in "Source 2", "source no. 2" or "Sources 1, 2 and 3". */
const NAMED =
  /(?<!\p{L})(?:Source\s+\d+|[Ss]ource\s*(?:no\.|number|#)\s*\d+|Sources\s+\d+(?:,\s*\d+)*,?\s+(?:and|&)\s+\d+)(?![\p{L}\p{N}%]|[.,:/–-]\p{N}|[–-]\p{L})/u;
/** In "the source 2 years later" the figure counts something else, in "says source 2." and "source 2 says" it does not. */
const NAMED_IN_PASSING =
  /(?<!\p{L})(?:source\s+\d+|[Ss]ources\s+\d+(?:(?:,\s*|,?\s+(?:and|&)\s+)\d+)+)(?=\s*$|\n|[.,;:!?)\]’'](?!\d)|\s+(?:sa(?:ys?|id)|writes?|mentions?|confirms?|contradicts?|(?:states?|reports?|notes?|claims?)\s+that)(?!\p{L}))/u;
/** As in "2: “We have lost four ships”". */
const BEFORE_QUOTATION = /(?=[#\d])(?<=^|[;\n]\s*)#?\d+(?=:\s*["“„«'‘])/u;

const IN_TEXT = [QUOTED, BRACKETED, NAMED, NAMED_IN_PASSING];

/**
 * Calls sources by their names. Models call them by their numbers in the prompt, which no user sees, and which are others as
 * soon as a source is added. A figure that may mean anything else stays: changed, it would falsify what the model has found.
 */
export function nameSources(text: string, sources: readonly NamedSource[]): string {
  return nameMentions(text, sources, IN_TEXT);
}

/** The same in a text that quotes the sources. */
export function nameQuotedSources(text: string, sources: readonly NamedSource[]): string {
  return nameMentions(text, sources, [BEFORE_QUOTATION, ...IN_TEXT]);
}

function nameMentions(text: string, sources: readonly NamedSource[], patterns: readonly RegExp[]): string {
  const mentions = new RegExp(patterns.map(({ source }) => source).join('|'), 'gu');
  return text.replace(mentions, (mention) =>
    /^["“„«'‘]/.test(mention) ? mention : nameNumbers(mention, sources),
  );
}

function nameNumbers(mention: string, sources: readonly NamedSource[]): string {
  const cited = Array.from(mention.matchAll(/\d+/g), ([number]) => sources[Number(number) - 1]);
  const isKnown = cited.every((source) => source !== undefined);
  return isKnown ? cited.map((source) => `“${nameOf(source)}”`).join(', ') : mention;
}

function nameOf({ label, sourceUrl }: NamedSource): string {
  return label?.trim() || parseUrl(sourceUrl)?.hostname || 'Untitled source';
}
