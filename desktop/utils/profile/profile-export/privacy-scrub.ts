import { createWorkSlices } from '../../../../src/backend/base/processes/work-slices.js';
import type { ProfileDocument, ScrubFlags, ScrubStatus } from '../../../../src/shared/profile.js';
import { replaceWord } from '../../../../src/shared/replace-word.js';
import { errorMessage, isRecord, type JsonRecord, listOf } from '../../../../src/shared/unknown-values.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';
import { NoTextError } from '../../models/model-policy/no-text-error.js';
import { redactPIIText } from '../../models/redaction/redact-pii.js';
import { type ProfileWriterServices, pickCloudModel } from '../profile-summary/profile-writer.js';
import { hasCategory, writeExcerpts, writeScrubPrompt } from './scrub-prompt.js';

type Findings = {
  /** By the number of the excerpt. */
  rewrites: Map<number, string>;
  /** Names that are taken out wherever they stand. */
  terms: string[];
};

/** Labels, dates and ids are shorter. No model sees them; the sweep reaches them all the same. */
const MIN_LEN = 30;
const MIN_TERM_LENGTH = 3;
const MAX_TOKENS = 16_384;
const REDACTED = '[redacted]';

/**
 * Takes out of a profile what the user wants kept private: a model rewrites the longer texts, and what it found there is
 * then taken out of all others. Never rejects: the status tells why a profile comes back as it was.
 */
export async function applyPrivacyScrub(
  services: ProfileWriterServices,
  document: ProfileDocument,
  flags: ScrubFlags,
): Promise<{ document: ProfileDocument; status: ScrubStatus }> {
  if (!hasCategory(flags)) return { document, status: { attempted: false } };
  const { profile, status } = await scrubRecord(services, document.kestrelbAY_profile, flags);
  return { document: { kestrelbAY_profile: profile }, status };
}

async function scrubRecord(services: ProfileWriterServices, given: JsonRecord, flags: ScrubFlags) {
  // What is masked on its way to the model, the model cannot find: it would leave with the export.
  const isMasked = services.settingsManager.getSettings().redactPII;
  const profile = isMasked ? (mapTexts(given, redactPIIText) as JsonRecord) : given;
  const excerpts = listTexts(profile).filter((text) => text.length >= MIN_LEN);
  const status = { attempted: true, scanned: excerpts.length, scrubbed: 0 };
  if (excerpts.length === 0) return { profile, status: { ...status, reason: 'no_long_strings' } };

  const findings = await findPrivateDetails(services, excerpts, flags);
  if (typeof findings === 'string') return { profile, status: { ...status, reason: findings } };
  const { rewrites, terms } = findings;
  const isUnchanged = rewrites.size + terms.length === 0;
  const applied = isUnchanged ? { profile, replacements: 0 } : await applyFindings(profile, findings);
  return {
    profile: applied.profile,
    status: {
      ...status,
      scrubbed: rewrites.size,
      consistency_sweep_terms: terms.length,
      consistency_sweep_replacements: applied.replacements,
      ...(isUnchanged && { reason: 'nothing_flagged' }),
    },
  };
}

async function applyFindings(profile: JsonRecord, { rewrites, terms }: Findings) {
  // Hundreds of keystones times dozens of names would hold up everybody.
  const slices = createWorkSlices();
  const texts: string[] = [];
  let excerptNumber = 0;
  let replacements = 0;
  for (const text of listTexts(profile)) {
    if (slices.isOver()) await slices.next();
    let scrubbed = text.length >= MIN_LEN ? (rewrites.get(excerptNumber++) ?? text) : text;
    for (const term of terms) {
      const swept = sweep(scrubbed, term);
      if (swept !== scrubbed) replacements += 1;
      scrubbed = swept;
    }
    texts.push(scrubbed);
  }
  let place = 0;
  return { profile: mapTexts(profile, () => texts[place++]!) as JsonRecord, replacements };
}

/** Answers the reason when nothing can be said. */
async function findPrivateDetails(
  { settingsManager, writeText, debugLog }: ProfileWriterServices,
  excerpts: string[],
  flags: ScrubFlags,
): Promise<Findings | string> {
  const model = pickCloudModel(settingsManager.getSettings());
  if (!model) return 'no_llm_configured';
  try {
    const { text, isTruncated } = await writeText({
      model,
      system: writeScrubPrompt(flags),
      prompt: writeExcerpts(excerpts),
      maxTokens: MAX_TOKENS,
      route: '/api/profile/scrub',
      feature: 'profile-pii-scrub',
    });
    const findings = isTruncated ? null : readFindings(text, flags.preserveTerms);
    return findings ?? 'llm_error:unreadable answer';
  } catch (error) {
    debugLog('[profile] the privacy scrub has failed');
    if (error instanceof NoTextError && error.reason === 'empty') return 'empty_response';
    return `llm_error:${errorMessage(error) || 'unknown'}`;
  }
}

/** Null when the answer has another form than was asked for. Some models answer with the rewrites alone. */
function readFindings(answer: string, preserveTerms: string[]): Findings | null {
  const value = parseModelJson(answer);
  const { replacements, redacted_terms }: JsonRecord = Array.isArray(value)
    ? { replacements: value }
    : isRecord(value)
      ? value
      : {};
  if (!Array.isArray(replacements) && !Array.isArray(redacted_terms)) return null;
  const rewrites = listOf(replacements).flatMap((entry): [number, string][] => {
    const { index, scrubbed } = isRecord(entry) ? entry : {};
    return typeof index === 'number' && typeof scrubbed === 'string' ? [[index, scrubbed]] : [];
  });
  const preserved = preserveTerms.map((term) => term.toLowerCase());
  const terms = listOf(redacted_terms)
    .map((term) => String(term).trim())
    .filter((term) => term.length >= MIN_TERM_LENGTH && !preserved.includes(term.toLowerCase()));
  return {
    rewrites: new Map(rewrites),
    // "Ann" before "Ann Moreau" would leave "Moreau" behind.
    terms: [...new Set(terms)].sort((a, b) => b.length - a.length),
  };
}

/** A term such as "redacted" must not match what stands for others. */
function sweep(text: string, term: string): string {
  return text
    .split(REDACTED)
    .map((part) => replaceWord(part, term, REDACTED))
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
