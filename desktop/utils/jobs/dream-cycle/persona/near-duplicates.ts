import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { meanVector, toUnitVector as toDirection } from '#store/embeddings/embedding-vector.js';

type Claim = { content: string };

/**
 * A fifth of the words may be shared by chance. Whoever compares by meaning as well asks for this share, at which "lost his
 * job, starts a dance studio" is not taken for "is a dancer".
 */
export const CAREFUL_WORD_SHARE = 0.35;

const WORD_SHARE = 0.2;
const SIMILARITY = 0.78;
const LEAD_LENGTH = 100;
/** A shorter beginning occurs in other texts by chance. */
const MIN_LEAD_LENGTH = 60;
const MAX_EMBEDDED_LENGTH = 1000;
const MIN_WORD_LENGTH = 4;

const STOP_WORDS = new Set(
  `that this with from into they them their than then when what which while where there these those have been were
  will would could should about just only over much most many very also even still rather merely often through toward
  towards without between because being like more such some same each both itself myself yourself notice recognize
  recognise value possess aware self lumora actively genuine genuinely truly`.split(/\s+/),
);

/** Lower-case letters, digits, hyphens and single blanks; everything else is left out. */
export function normalizeKeystoneText(value: unknown): string {
  return String(value ?? '')
    .toLowerCase()
    .replaceAll(/[\u2018\u2019\u201C\u201D"'`]/g, '')
    .replaceAll(/[^\p{L}\p{M}\p{N}\s-]/gu, ' ')
    .replaceAll(/\s+/g, ' ')
    .trim();
}

/** The words that tell what a text is about. */
export function tokenSet(value: unknown): Set<string> {
  const words = normalizeKeystoneText(value).split(' ');
  return new Set(words.filter((word) => word.length >= MIN_WORD_LENGTH && !STOP_WORDS.has(word)));
}

/** The share of the words that both sets have. */
export function jaccard(a: ReadonlySet<string>, b: ReadonlySet<string>): number {
  if (a.size === 0 || b.size === 0) return 0;
  const shared = [...a].filter((word) => b.has(word)).length;
  return shared / (a.size + b.size - shared);
}

/** The first entry that says in nearly the same words what the candidate says. */
export function findNearDuplicateKeystone<Entry extends Claim>(
  candidate: unknown,
  corpus: readonly Entry[],
  { threshold = WORD_SHARE }: { threshold?: number } = {},
): Entry | null {
  const text = normalizeKeystoneText(candidate);
  if (!text) return null;
  const words = tokenSet(candidate);
  const isDuplicate = ({ content }: Entry) => {
    const other = normalizeKeystoneText(content);
    if (!other) return false;
    return (
      other === text ||
      holdsLeadOf(other, text) ||
      holdsLeadOf(text, other) ||
      jaccard(words, tokenSet(content)) >= threshold
    );
  };
  return listClaims(corpus).find(isDuplicate) ?? null;
}

/** The entry that means most nearly what the candidate means. Never fails: in doubt there is no duplicate. */
export async function findNearDuplicateKeystoneSemantic<Entry extends Claim>(
  candidate: unknown,
  corpus: readonly Entry[],
  embed: ((text: string) => Promise<unknown>) | null | undefined,
  { threshold = SIMILARITY }: { threshold?: number } = {},
): Promise<{ match: Entry | null; similarity: number }> {
  const best: { match: Entry | null; similarity: number } = { match: null, similarity: 0 };
  const text = textOf(candidate);
  if (!embed || !text.trim()) return best;
  const read = async (content: string) => toUnitVector(await embed(cutText(content, MAX_EMBEDDED_LENGTH)));
  try {
    const direction = await read(text);
    for (const entry of direction.length > 0 ? listClaims(corpus) : []) {
      const other = await read(entry.content);
      const similarity = direction.reduce((sum, value, place) => sum + value * (other[place] ?? 0), 0);
      if (similarity > best.similarity) Object.assign(best, { match: entry, similarity });
    }
    return best.similarity >= threshold ? best : { ...best, match: null };
  } catch {
    return { match: null, similarity: 0 };
  }
}

/** What any embedder answers as one list of length 1; empty when it has no direction. */
export function toUnitVector(embedding: unknown): number[] {
  return toDirection(meanVector(embedding));
}

function holdsLeadOf(text: string, other: string): boolean {
  const lead = other.slice(0, LEAD_LENGTH);
  return lead.length >= MIN_LEAD_LENGTH && text.includes(lead);
}

/** The corpus comes out of files that people and older versions have written. */
function listClaims<Entry extends Claim>(corpus: readonly Entry[]): Entry[] {
  return (listOf(corpus) as Entry[]).filter(
    (entry) => isRecord(entry) && textOf(entry.content).trim() !== '',
  );
}
