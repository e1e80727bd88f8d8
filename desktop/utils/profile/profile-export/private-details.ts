import type { ScrubFlags } from '#shared/profile/profile.js';
import { WITHOUT_EDGES } from '#shared/texts/replace-word.js';
import { withoutEnd } from '#shared/texts/without-end.js';
import { errorMessage, isRecord, type JsonRecord, listOf } from '#shared/values/unknown-values.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';
import { NoTextError } from '../../models/model-policy/no-text-error.js';
import { type ProfileWriterServices, pickCloudModel } from '../profile-summary/profile-writer.js';
import { writeExcerpts, writeScrubPrompt } from './scrub-prompt.js';

/** What stands in the place of what was taken out. */
export const REDACTED = '[redacted]';

export type PrivateDetails = {
  /** By the number of the excerpt. */
  rewrites: Map<number, string>;
  /** Names that are taken out wherever they stand. */
  terms: string[];
};

const MIN_TERM_LENGTH = 3;
/** "東京" and "Bo" are whole names. */
const SHORT_NAME = /^\p{Lu}\p{Ll}$/u;
const MAX_TOKENS = 16_384;

/** Has a model look for what the user wants kept private. Answers the reason when nothing can be said. */
export async function findPrivateDetails(
  { settingsManager, writeText, debugLog }: ProfileWriterServices,
  excerpts: string[],
  flags: ScrubFlags,
): Promise<PrivateDetails | string> {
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
    const details = isTruncated ? null : readDetails(text, flags.preserveTerms);
    return details ?? 'llm_error:unreadable answer';
  } catch (error) {
    debugLog('[profile] the privacy scrub has failed');
    if (error instanceof NoTextError && error.reason === 'empty') return 'empty_response';
    return `llm_error:${errorMessage(error) || 'unknown'}`;
  }
}

/** Null when the answer has another form than was asked for. Some models answer with the rewrites alone. */
function readDetails(answer: string, preserveTerms: string[]): PrivateDetails | null {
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
  const terms = listOf(redacted_terms).map((term) => String(term).trim());
  return { rewrites: new Map(rewrites), terms: [...new Set(pickTerms(terms, preserveTerms))] };
}

/** What the rewrites have taken out, as it stood there: models forget to name some of it among the terms. */
export function listRewritten(
  excerpts: string[],
  { rewrites }: PrivateDetails,
  preserveTerms: string[],
): string[] {
  const spans = [...rewrites].flatMap(([number, scrubbed]) => findGaps(excerpts[number] ?? '', scrubbed));
  // A small word that went along, such as "her", is missed in every other sentence.
  return pickTerms(spans, preserveTerms).filter(
    (span) => /[\p{Lu}\p{N}]/u.test(span) || WITHOUT_EDGES.test(span) || span.length > 7,
  );
}

function pickTerms(terms: string[], preserveTerms: string[]): string[] {
  const preserved = preserveTerms.map((term) => term.toLowerCase());
  const isLongEnough = (term: string) =>
    term.length >= MIN_TERM_LENGTH ||
    SHORT_NAME.test(term) ||
    (term.length === 2 && WITHOUT_EDGES.test(term));
  return terms.filter((term) => isLongEnough(term) && !preserved.includes(term.toLowerCase()));
}

/** The passages of a text in whose place its copy says that something was taken out; none after other changes. */
function findGaps(text: string, scrubbed: string): string[] {
  const [beginning = '', ...kept] = scrubbed.split(REDACTED);
  if (!text.startsWith(beginning)) return [];
  const gaps: string[] = [];
  let end = beginning.length;
  for (const [index, part] of kept.entries()) {
    const isLast = index === kept.length - 1;
    const next = isLast ? text.length - part.length : text.indexOf(part, end + 1);
    if (next < end || !text.startsWith(part, next)) break;
    gaps.push(withoutEnd(text.slice(end, next).replace(/^[\s\p{P}]+/u, ''), /[\s\p{P}]/u));
    end = next + part.length;
  }
  return gaps;
}
