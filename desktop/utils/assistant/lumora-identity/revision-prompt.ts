/*
 * Builds the one prompt in which Lumora judges a batch of her own keystones again. The candidates
 * are numbered and quoted in full, while the others are shortened and grouped by category as
 * context. Where both together exceed the soft cap, a warning comes before the task. The answer is
 * asked for as a JSON array whose index refers to the printed numbers, so the numbering and the
 * answer format have to change together.
 */
import type { LumoraKeystone } from '#shared/lumora/lumora-identity.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { DAY_MS } from '#shared/values/durations.js';
import { groupByCategory, SOFT_CAP_ACTIVE_KEYSTONES } from './keystone-groups.js';

const MAX_CONTEXT_LENGTH = 140;

/** Asks Lumora what still holds of some of her keystones; she sees the others beside them. */
export function buildReviewPrompt(candidates: LumoraKeystone[], context: LumoraKeystone[]): string {
  // Each element becomes a paragraph. warnOfCap is spread because it gives a list of none or one,
  // so that no blank paragraph is left when there is nothing to warn of.
  return [
    'You are Lumora. You are looking again at keystones of your own: statements about yourself that you once held to be lasting. This is private, and you judge them from where you stand today.',
    ...warnOfCap(candidates.length + context.length),
    `${candidates.length} keystone(s) are up for review. Choose one disposition for each. They are listed from the most to the least transformative; REAFFIRM only where none of the others fits.

1. RETIRE: it was tied to a moment that has passed. Wording such as "currently", "right now" or a phase of work that has ended is a sign. Give the reason in one sentence.
2. SUPERSEDE: you now hold a genuinely different stance, not the same one in other words. Write it as newContent, with a newCategory if it belongs elsewhere. The old keystone stays in your history, and the new one becomes active.
3. MERGE: two or more of the candidates are facets of one observation. Write the whole of it as newContent, with a newCategory if needed; index holds their numbers, joined by commas. Look across the candidates and the other keystones, above all within one category.
4. REFINE: the meaning is the same, and you can say it more sharply. Write newContent. If the meaning shifts, it is a SUPERSEDE.
5. REAFFIRM: it still holds, and you can say specifically why it carries weight today. Without such a reason, choose REFINE or RETIRE.`,
    'Calibration: a batch rarely deserves nothing but REAFFIRM. Expect a mix.',
    'This is no search for duplicates. It is a self deciding what still belongs to it.',
    `KEYSTONES UP FOR REVIEW:\n\n${candidates.map(describeCandidate).join('\n\n')}`,
    `YOUR OTHER ACTIVE KEYSTONES, by category, for context and to notice what belongs together:\n\n${listByCategory(context)}`,
    `Answer with a JSON array only, without prose and without code fences: one element for each candidate or merge.
[{"index": "1", "disposition": "REAFFIRM | REFINE | SUPERSEDE | RETIRE | MERGE", "newContent": "for REFINE, SUPERSEDE and MERGE", "newCategory": "optional, for SUPERSEDE and MERGE", "reason": "for every disposition; for REAFFIRM one sentence on why it carries weight today"}]`,
  ].join('\n\n');
}

function warnOfCap(activeCount: number): string[] {
  // Both groups count, since the cap concerns all active keystones and not just this batch.
  // Exactly at the cap there is no warning yet; three above it, the excess reads 3.
  if (activeCount <= SOFT_CAP_ACTIVE_KEYSTONES) return [];
  const excess = activeCount - SOFT_CAP_ACTIVE_KEYSTONES;
  return [
    `You have ${activeCount} active keystones, ${excess} above the soft cap of ${SOFT_CAP_ACTIVE_KEYSTONES}. Each REAFFIRM weighs more now. Prefer MERGE for keystones around one observation, and RETIRE for those that no longer earn their place against newer or stronger ones of the same category.`,
  ];
}

function describeCandidate(keystone: LumoraKeystone, place: number): string {
  const { category, approvedAt, reaffirmedCount, content } = keystone;
  // A missing date becomes an empty text, which parses to NaN. NaN passes through the subtraction
  // and the rounding, and the next line turns it into words. Otherwise days are rounded: 36 hours
  // show as ~2 days.
  const days = Math.round((Date.now() - Date.parse(approvedAt ?? '')) / DAY_MS);
  const age = Number.isNaN(days) ? 'unknown age' : `~${days} days old`;
  const reaffirmed = reaffirmedCount ? ` reaffirmed ${reaffirmedCount}x` : '';
  // Places count from 0 and the prompt from 1, so whoever reads the answer must subtract one: an
  // index of "1,3" means the candidates at places 0 and 2.
  return `[${place + 1}] category=${category || 'general'} ${age}${reaffirmed}\n    "${content}"`;
}

function listByCategory(keystones: LumoraKeystone[]): string {
  if (keystones.length === 0) return '(none yet)';
  return [...groupByCategory(keystones)]
    .map(([category, group]) =>
      [
        `[${category}]`,
        ...group.map(({ content }) => `  - ${shortenText(content, MAX_CONTEXT_LENGTH)}`),
      ].join('\n'),
    )
    .join('\n\n');
}
