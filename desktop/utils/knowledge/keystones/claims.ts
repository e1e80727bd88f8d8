import { replaceWord } from '#shared/texts/replace-word.js';
import { withoutEnd } from '#shared/texts/without-end.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { normalizeText } from './keystone-text.js';

/** What a keystone says, ready to be compared with what others say. */
export type Claim = {
  text: string;
  /**
   * The words that carry it, in their order. Who uses the same ones says the same, and nobody else does for certain: to the
   * embedding model a nurse is nearly a doctor, and "tea rather than coffee" its own opposite.
   */
  words: string;
};

const MAX_KNOWN_MEANINGS = 5000;

/** They come and go without making another claim, which "for" or "with" do not. */
const FILL_WORDS = new Set(
  "a an the of as in on at that is are am be user they their i i'm my always".split(' '),
);
/** Of oneself one says "I have" and "I never work", of others "has" and "never works". */
const FIRST_VERB = /^((?:never|not|often|usually|sometimes|still|no longer) )*(\p{L}+)/u;
const BASE_FORMS: Record<string, string> = { has: 'have', does: 'do', was: 'were', goes: 'go' };
const SURROUNDINGS = /^["'([]+|'s$/g;

/** The embedding model knows no other language: in Italian it takes "lives in Rome" and "works in Rome" for the same. */
const ENGLISH =
  /\b(?:the|and|of|with|their|my|i am|i'm|has|have|is an?|likes?|prefers?|works|lives|wants|uses?|from|when|always|never)\b/i;

/** `userName` is how the user is called in some keystones, while others say "the user". */
export function readClaim(content: unknown, userName: string): Claim {
  const names = [userName, 'the user'];
  const text = names.reduce((rest, name) => replaceWord(rest, name, 'the user'), normalizeText(content));
  const words = text
    .toLowerCase()
    .replaceAll("n't", ' not')
    .split(' ')
    .map((word) => withoutEnd(word, /["')\].,;:!?]/).replaceAll(SURROUNDINGS, ''));
  const telling = words.filter((word) => !FILL_WORDS.has(word));
  return { text, words: inBaseForm((telling.length > 0 ? telling : words).join(' ')) };
}

function inBaseForm(words: string): string {
  return words.replace(FIRST_VERB, (beginning) => {
    const verb = beginning.slice(beginning.lastIndexOf(' ') + 1);
    const base =
      ownValue(BASE_FORMS, verb) ??
      verb.replace(/(?<=\p{L}{2})ies$/u, 'y').replace(/(?<=ch|sh|ss|x|z)es$|(?<=\p{L}{2}[^s])s$/u, '');
    return beginning.slice(0, beginning.length - verb.length) + base;
  });
}

/** Keeps the meanings that it has read, since each costs the model some milliseconds. */
export function createLikenessReader(embedText: (text: string) => Promise<number[]>) {
  const meanings = new Map<string, number[]>();

  /** Up to 1. Two that are alike may be about the same thing; whether they say the same of it, only `words` can tell. */
  return async function readLikeness(claim: Claim, other: Claim): Promise<number> {
    const meaning = await readMeaning(claim);
    const otherMeaning = meaning.length > 0 ? await readMeaning(other) : [];
    return meaning.reduce((sum, value, place) => sum + value * (otherMeaning[place] ?? 0), 0);
  };

  async function readMeaning({ text }: Claim): Promise<number[]> {
    const known = meanings.get(text);
    if (known || !ENGLISH.test(text)) return known ?? [];
    const meaning = await embedText(text);
    if (meanings.size >= MAX_KNOWN_MEANINGS) meanings.clear();
    // Without the model it is empty; the model may come later.
    if (meaning.length > 0) meanings.set(text, meaning);
    return meaning;
  }
}
