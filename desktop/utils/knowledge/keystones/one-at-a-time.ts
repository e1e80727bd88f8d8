import type { Claim } from './claims.js';

/** Of these there is usually one. To the embedding model, Munich and Porto have little in common. */
const KINDS = [
  /\b(?:lives?|living|resides?|moved|relocated|based|rents?|bought|owns?) (?:(?:an?|the) (?:house|flat|apartment|home|room) )?(?:in|to|at|near)\b/,
  /\b(?:works?|working|employed) (?:at|for)\b/,
  /\b(?:works?|working|employed) as\b/,
  /\b(?:married|divorced|separated|widowed|engaged|single)\b/,
  /\bdrives? an?\b/,
  // "The user's boss is Tom"
  /(?= is\b)(?<=(?:'s|\bmy) (?:\p{L}+ )?\p{L}+) is\b/u,
];

const STARTS = new Set(
  "the user user's my i i'm am is are has have just now new currently recently again still".split(' '),
);

/** Whether two claims tell the same fact of the same person, such as where they live, so that one may have replaced the other. */
export function isSameFact(claim: Claim, other: Claim): boolean {
  const text = claim.text.toLowerCase();
  const otherText = other.text.toLowerCase();
  return KINDS.some((kind) => {
    const subject = findSubject(text, kind);
    return subject !== null && subject === findSubject(otherText, kind);
  });
}

/** Who or what the claim is about, empty for the user; null for a claim of another kind. */
function findSubject(text: string, kind: RegExp): string | null {
  const place = text.search(kind);
  if (place < 0) return null;
  return text
    .slice(0, place)
    .split(/\s+/)
    .filter((word) => word && !STARTS.has(word))
    .join(' ');
}
