import { createWorkSlices } from '#base/processes/work-slices.js';
import type { ProfileDocument, RemovedPassage, ScrubFlags, ScrubStatus } from '#shared/profile/profile.js';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { withStop } from '../../models/model-policy/with-stop.js';
import { redactPIIText } from '../../models/redaction/redact-pii.js';
import type { ProfileWriterServices } from '../profile-summary/profile-writer.js';
import { findPrivateDetails, listRewritten, type PrivateDetails, REDACTED } from './private-details.js';
import { hasCategory, writeScrubPrompt } from './scrub-prompt.js';
import { takeOutName } from './take-out-name.js';

type Scrubbed = {
  document: ProfileDocument;
  status: ScrubStatus;
  /** What is known to be private. A model that writes about the document may know it from elsewhere. */
  terms: string[];
};

/** Labels, dates and ids, of which no model has to say anything. The sweep reaches them all the same. */
const LABEL = /^(?:[\p{Ll}\p{N}]+(?:[-_.][\p{Ll}\p{N}]+)*|\d{4}-\d\d-\d\dT[\d:.]+Z|[^\p{L}]*)$/u;
const isExcerpt = (text: string) => !LABEL.test(text);

/**
 * Takes out of a profile what the user wants kept private: a model rewrites the longer texts, and what it found there is
 * then taken out of all others. Never rejects: the status tells why a profile comes back as it was.
 */
export function createPrivacyScrub(services: ProfileWriterServices) {
  // Asked again, a model finds something else: the same profile would name people in one format and not in the other.
  let lastFound: { source: string; details: PrivateDetails } | undefined;

  return async function applyPrivacyScrub(
    document: ProfileDocument,
    flags: ScrubFlags,
    signal?: AbortSignal,
  ): Promise<Scrubbed> {
    if (!hasCategory(flags)) return { document, status: { attempted: false }, terms: [] };
    const given = document.kestrelbAY_profile;
    // What is masked on its way to the model, the model cannot find: it would leave with the export.
    const isMasked = services.settingsManager.getSettings().redactPII;
    const profile = isMasked ? (mapTexts(given, redactPIIText) as JsonRecord) : given;
    const excerpts = listTexts(profile).filter(isExcerpt);
    const status = { attempted: true, scanned: excerpts.length, scrubbed: 0 };
    const asItWas = (reason: string): Scrubbed => ({
      document: { kestrelbAY_profile: profile },
      status: { ...status, reason },
      terms: [],
    });
    if (excerpts.length === 0) return asItWas('no_long_strings');

    // The digest is another one each time.
    const digest = recordOf(profile.metadata).content_sha256;
    const source = JSON.stringify([writeScrubPrompt(flags), excerpts.filter((text) => text !== digest)]);
    const known = lastFound?.source === source ? lastFound.details : undefined;
    const details = known ?? (await findPrivateDetails(withStop(services, signal), excerpts, flags));
    if (typeof details === 'string') return asItWas(details);
    const isUnchanged = details.rewrites.size + details.terms.length === 0;
    if (!isUnchanged) lastFound = { source, details };

    const rewritten = listRewritten(excerpts, details, flags.preserveTerms);
    // "Ann" before "Ann Moreau" would leave "Moreau" behind.
    const terms = [...new Set([...details.terms, ...rewritten])].sort((a, b) => b.length - a.length);
    const applied = await applyDetails(profile, details, terms);
    return {
      document: { kestrelbAY_profile: applied.profile },
      status: {
        ...status,
        scrubbed: details.rewrites.size,
        consistency_sweep_terms: details.terms.length,
        consistency_sweep_replacements: applied.replacements,
        ...(isUnchanged && { reason: 'nothing_flagged' }),
        removed: applied.removed,
      },
      terms,
    };
  };
}

/** Takes the terms out of a text that was made from a scrubbed profile, and tells of it in the status. */
export function scrubText(text: string, { status, terms }: Omit<Scrubbed, 'document'>) {
  const { text: scrubbed, found } = takeOut(text, terms);
  if (found.length === 0) return { text, status };
  return {
    text: scrubbed,
    status: {
      ...status,
      consistency_sweep_replacements: (status.consistency_sweep_replacements ?? 0) + new Set(found).size,
      removed: countRemoved(found, found, status.removed),
    },
  };
}

async function applyDetails(
  profile: JsonRecord,
  { rewrites, terms: named }: PrivateDetails,
  terms: string[],
) {
  // Hundreds of keystones times dozens of names would hold up everybody.
  const slices = createWorkSlices();
  const texts: string[] = [];
  const removed: string[] = [];
  const swept: string[] = [];
  let excerptNumber = 0;
  let replacements = 0;
  for (const text of listTexts(profile)) {
    if (slices.isOver()) await slices.next();
    const rewritten = isExcerpt(text) ? (rewrites.get(excerptNumber++) ?? text) : text;
    const { text: scrubbed, found } = takeOut(rewritten, terms);
    replacements += new Set(found.filter((term) => named.includes(term))).size;
    swept.push(...found);
    removed.push(...(rewritten === text ? found : takeOut(text, terms).found));
    texts.push(scrubbed);
  }
  let place = 0;
  return {
    profile: mapTexts(profile, () => texts[place++]!) as JsonRecord,
    replacements,
    removed: countRemoved(removed, swept),
  };
}

/** Adds up what was taken out, of which some only the sweep has found. */
function countRemoved(
  removed: string[],
  swept: string[],
  before: readonly RemovedPassage[] = [],
): RemovedPassage[] {
  const passages = new Map(before.map((passage) => [passage.text.toLowerCase(), { ...passage }]));
  const find = (text: string) => {
    const passage = passages.get(text.toLowerCase()) ?? { text, count: 0, sweptCount: 0 };
    passages.set(text.toLowerCase(), passage);
    return passage;
  };
  for (const text of removed) find(text).count++;
  for (const text of swept) find(text).sweptCount++;
  return [...passages.values()];
}

/** `found` names a term as often as it stood there. */
function takeOut(text: string, terms: string[]): { text: string; found: string[] } {
  const found: string[] = [];
  let scrubbed = text;
  for (const term of terms) {
    const swept = sweep(scrubbed, term);
    const count = countMarks(swept) - countMarks(scrubbed);
    for (let place = 0; place < count; place++) found.push(term);
    scrubbed = swept;
  }
  return { text: scrubbed, found };
}

function countMarks(text: string): number {
  return text.split(REDACTED).length - 1;
}

/** A term such as "redacted" must not match what stands for others. */
function sweep(text: string, term: string): string {
  return text
    .split(REDACTED)
    .map((part) => takeOutName(part, term, REDACTED))
    .join(REDACTED);
}

function listTexts(value: unknown): string[] {
  const texts: string[] = [];
  mapTexts(value, (text) => {
    texts.push(text);
    return text;
  });
  return texts;
}

/** A copy with every text changed, in the order in which they stand. Names of fields stay. */
function mapTexts(value: unknown, change: (text: string) => string): unknown {
  if (typeof value === 'string') return change(value);
  if (Array.isArray(value)) return value.map((item) => mapTexts(item, change));
  if (!isRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, item]) => [name, mapTexts(item, change)]));
}
