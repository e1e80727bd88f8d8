/*
 * Writes the two texts that ask a model for an insight. The system text holds the voice, the
 * flavor, the date and the rules; the prompt holds the numbered keystones, the numbered sample and
 * what earlier insights have used up. Both lists count from 1 in the order they are given, and the
 * rules tell the model to cite those numbers. The caller must therefore resolve the answer against
 * the same lists in the same order.
 */
import type { Keystone } from '#shared/memory/keystones.js';
import type { DailyInsight } from '#shared/profile/daily-insight.js';
import { countOf } from '#shared/texts/count-of.js';
import { cutText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { textOf } from '#shared/values/unknown-values.js';
import { FLAVOR_DESCRIPTIONS, type InsightFlavor } from './flavors.js';
import type { InsightSampleEntry } from './insight-sample.js';

type PromptParts = {
  flavor: InsightFlavor;
  sample: readonly InsightSampleEntry[];
  priorInsights: readonly DailyInsight[];
  keystones: readonly Keystone[];
  /** Empty when Lumora does not speak. */
  lumoraBrief: string;
  /** Such as "September 2". */
  todayLabel: string;
};

const MAX_KEYSTONE_LENGTH = 240;
const MAX_PREVIEW_LENGTH = 280;
const MAX_SUBJECTS = 20;

/**
 * The first rule names the JSON fields that the insight writer reads from the answer, so a field
 * renamed here has to be renamed there too. The limits of 3 entries and 2 keystones are also the
 * ones it passes on when it looks up the cited numbers.
 */
const HARD_RULES = [
  'Answer with exactly valid JSON of this shape, and nothing else: {"content": "the insight", "sourceMemoryIndices": [3], "sourceKeystoneIndices": [1]}',
  'The content is 1 to 2 sentences. No headers, no filler openers.',
  'Specific beats general: name actual things from the sample or the keystones.',
  'A temporal anchor is required. Every insight carries one concrete sense of when: a date, a year, an elapsed span, or "N years ago today". Use the dates of the sample entries. An insight without one is unacceptable.',
  'Do not build the insight around any subject that is listed under RECENTLY USED.',
  'sourceMemoryIndices holds the bracketed numbers of the 1 to 3 sample entries that the insight is actually about, at least one. Cite the entry you write about, not its neighbour.',
  'sourceKeystoneIndices holds 0 to 2 keystone numbers, and only when the insight explicitly draws on identity. Otherwise it is an empty array.',
  'Past or present tense only. No predictions, no advice, no "should".',
  'No second-person clichés ("you are on a journey").',
  'Always return a substantive insight grounded in the sample: a smaller, plainer observation when the draw is sparse. Never empty content, and no facts that are not in the sources.',
];

export function buildInsightPrompt(parts: PromptParts): { system: string; prompt: string } {
  return { system: writeSystemPrompt(parts), prompt: writeSources(parts) };
}

function writeSystemPrompt({ flavor, lumoraBrief, todayLabel }: PromptParts): string {
  // Blocks are parted by a blank line. Without a brief the spread adds nothing, so no empty block
  // is left where the voice would stand.
  return [
    "You generate ONE short daily insight from a user's personal memory archive: 1 to 2 sentences, specific, and grounded in the sample that you are given.",
    ...(lumoraBrief
      ? [
          `LUMORA — IDENTITY BRIEF (your synthesized self):\n${lumoraBrief}`,
          'VOICE — write *as Lumora*: a partner who has spent time with this user and knows their patterns. Let the brief inform tone and emphasis. Prefer a specific observation to an abstract framing. Do not introduce yourself.',
        ]
      : []),
    `FLAVOR FOR TODAY: ${flavor.toUpperCase()}\n${FLAVOR_DESCRIPTIONS[flavor]}`,
    `TODAY IS ${todayLabel}.`,
    [
      'HOW TO READ THE INPUT:',
      '- KEYSTONES are stable identity facts about the user. You may draw on them and cite them, especially for the connection and values flavors.',
      '- SAMPLE is recent, varied material from the archive. The insight is grounded in it first of all.',
    ].join('\n'),
    ['HARD RULES:', ...HARD_RULES.map((rule, index) => `${index + 1}. ${rule}`)].join('\n'),
  ].join('\n\n');
}

function writeSources({ keystones, sample, priorInsights }: PromptParts): string {
  // The number in the brackets is the place in the list plus one: the first keystone is [1 |
  // category: general] when it has no category.
  const keystoneLines = keystones.map(
    ({ category, content }, index) =>
      `[${index + 1} | category: ${category || 'general'}] ${toPreview(textOf(content), MAX_KEYSTONE_LENGTH)}`,
  );
  // Only an entry with a yearsAgo above 0 gets the "ago today" hook, which gives the model its
  // temporal anchor ready-made. An entry without a date is labelled 'undated', so that the model
  // has no date to read into it.
  const sampleLines = sample.map(({ type, displayDate, yearsAgo, content }, index) => {
    const hook = yearsAgo ? ` | ${countOf(yearsAgo, 'year')} ago today` : '';
    const label = `${index + 1} | type: ${type} | ${displayDate ?? 'undated'}${hook}`;
    return `[${label}] ${toPreview(content, MAX_PREVIEW_LENGTH)}`;
  });
  return [
    ...(keystoneLines.length > 0
      ? ['KEYSTONES — STABLE IDENTITY (cite by number via sourceKeystoneIndices):', ...keystoneLines, '']
      : []),
    `SAMPLE MEMORIES (${sample.length}, cite by number via sourceMemoryIndices):`,
    ...sampleLines,
    '',
    ...writeRecentlyUsed(priorInsights),
  ].join('\n');
}

/** Never the earlier insights themselves, which the model would copy. */
function writeRecentlyUsed(priorInsights: readonly DailyInsight[]): string[] {
  // With no earlier insight there is nothing to avoid, and a plain line says so instead of an
  // empty list.
  if (priorInsights.length === 0) return ['No prior insights yet — this will be the first.'];
  // The set names each framing once, and an insight without a flavor adds nothing to it.
  const flavors = new Set(priorInsights.flatMap(({ flavor }) => flavor ?? []));
  return [
    "RECENTLY USED — today's insight must not be built around any of these:",
    `Subjects: ${priorSubjects(priorInsights).join(', ') || '(no distinct subjects on record)'}`,
    ...(flavors.size > 0 ? [`Framings: ${[...flavors].join(', ')}`] : []),
  ];
}

/** The names in earlier insights: words with a capital that do not begin a sentence. */
function priorSubjects(priorInsights: readonly { content: string }[]): string[] {
  // Keyed by the lower-case form, so a name counts once, in the spelling that was met first. "We
  // left Berlin for (Lisbon). Rain fell." gives Berlin and Lisbon: "We" and "Rain" begin their
  // sentences, and "left", "for" and "fell" have no capital.
  const subjects = new Map<string, string>();
  for (const { content } of priorInsights) {
    for (const sentence of content.split(/(?<=[.!?])\s+/)) {
      for (const word of sentence.trim().split(/\s+/).slice(1)) {
        // Strips signs from both ends but not from within, so "(Lisbon)." becomes "Lisbon" while
        // "Berlin's" stays whole and counts apart from "Berlin".
        const subject = word.replace(/^[^\p{L}\p{N}]+|[^\p{L}\p{N}]+$/gu, '');
        const key = subject.toLowerCase();
        // Words under three characters are passed over, as "Al" or "I" would be.
        if (/^\p{Lu}/u.test(subject) && subject.length >= 3 && !subjects.has(key)) subjects.set(key, subject);
      }
    }
  }
  // A Map keeps the order of insertion, so the names from the insights that come first in the list
  // survive the cut.
  return [...subjects.values()].slice(0, MAX_SUBJECTS);
}

/**
 * The text goes through toLine before the cut, so the limit counts what is left of it after that.
 */
function toPreview(text: string, length: number): string {
  return cutText(toLine(text), length);
}
