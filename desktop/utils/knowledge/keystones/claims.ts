import { replaceWord } from '../../../../src/shared/replace-word.js';

/** What a keystone says, ready to be compared with what others say. */
type Claim = {
  /** The direction of its meaning; empty when there is none to compare. */
  meaning: number[];
  /** Numbers, names and the words that turn a fact around, all of which the meaning hardly shows. */
  details: string;
};

export type Likeness = { isSame: boolean; similarity: number };

const SAME_SIMILARITY = 0.78;
const MAX_KNOWN_MEANINGS = 5000;

const NUMBERS_AND_NAMES = /\p{L}*\d[\p{L}\p{N}.,:#/-]*\p{N}|\d+|(?<=\S\s)\p{Lu}\p{L}+/gu;
/** To the embedding model "is allergic to nuts" and "is not allergic to nuts" are nearly one, like all opposites. */
const TURNING_WORDS =
  /\b(?:no|not|never|without|cannot|quit|stopped|former|formerly|dislikes?|hates?|more|less|fewer|short|long|brief|detailed|early|late|before|after|morning|evening|night|formal|informal|public|private|single|married|divorced|separated|widowed|vegetarian|vegan)\b|n't\b/gi;
/** It knows no other language: in Italian it takes "lives in Rome" and "works in Rome" for the same. */
const ENGLISH =
  /\b(?:the|and|of|with|their|has|have|is an?|likes?|prefers?|works|lives|wants|uses?|from|when|always|never)\b/i;

/** Keeps the meanings that it has read, since each costs the model some milliseconds. */
export function createClaimReader(embedText: (text: string) => Promise<number[]>) {
  const meanings = new Map<string, number[]>();

  /** `userName` is how the user is called in some keystones, while others say "the user". */
  return async function readClaim(content: string, userName: string): Promise<Claim> {
    const text = [userName, 'the user'].reduce((rest, name) => replaceWord(rest, name, 'the user'), content);
    return {
      meaning: ENGLISH.test(text) ? await readMeaning(text) : [],
      details: readDetails(text),
    };
  };

  async function readMeaning(text: string): Promise<number[]> {
    const known = meanings.get(text);
    if (known) return known;
    const meaning = await embedText(text);
    if (meanings.size >= MAX_KNOWN_MEANINGS) meanings.clear();
    // Without the model it is empty; the model may come later.
    if (meaning.length > 0) meanings.set(text, meaning);
    return meaning;
  }
}

export function compareClaims(claim: Claim, other: Claim): Likeness {
  const similarity = claim.meaning.reduce(
    (sum, value, place) => sum + value * (other.meaning[place] ?? 0),
    0,
  );
  const isSame = similarity >= SAME_SIMILARITY && claim.details === other.details;
  return { isSame, similarity };
}

function readDetails(text: string): string {
  const turns = text.match(TURNING_WORDS)?.map((word) => word.toLowerCase()) ?? [];
  return [...new Set([...(text.match(NUMBERS_AND_NAMES) ?? []), ...turns])].sort().join('\n');
}
