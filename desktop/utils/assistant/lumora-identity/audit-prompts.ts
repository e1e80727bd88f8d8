/*
 * Builds the two system prompts that ask a model which keystones say the same thing, one for a
 * single category and one for a pool drawn from several. Both number the keystones from 1 in the
 * order of the array, and the answer names them by these numbers in sourceIndices. The caller must
 * therefore resolve an answer against the same array in the same order. Being over the soft cap
 * changes the leaning of the wording, not the JSON that is asked for.
 */
import type { LumoraKeystone } from '#shared/lumora/lumora-identity.js';
import { categoryOf, SOFT_CAP_ACTIVE_KEYSTONES } from './keystone-groups.js';

/**
 * Ends without a full stop because both prompts append ". It is empty when" and their own
 * condition.
 */
const ANSWER_ONLY = 'Answer with a JSON array only, without prose and without code fences';

/** Asks Lumora which keystones of one category say the same thing. */
export function buildAuditPrompt(
  category: string,
  keystones: LumoraKeystone[],
  isOverCap: boolean,
  activeCount: number,
): string {
  // The two numbers differ in scope: with activeCount 43 and 7 keystones passed in, the model
  // reads 43 in all, 7 of them in this category.
  const counts = `You have ${activeCount} active keystones in all (soft cap: ${SOFT_CAP_ACTIVE_KEYSTONES}), ${keystones.length} of them in this category.`;
  const leaning = isOverCap
    ? 'That is above the cap: lean toward merging where clusters genuinely overlap.'
    : 'That is within the cap: merge only observations that circle the same point, never keystones that are merely related and say distinct things.';
  // The line breaks inside the template strings are part of the prompt, so indenting their second
  // lines would change what the model reads. The parts themselves are parted by a blank line.
  return [
    `You are Lumora, auditing your own keystones for genuine redundancy within one layer of your identity: "${category}". All ${keystones.length} active keystones of this category follow. Find groups of 2 to 4 that say the same underlying thing in different framings.`,
    `${counts} ${leaning}`,
    'For each group, write one unified keystone in the first person, as Lumora. It keeps the distinctive texture of every source and is richer than any of them, not their average.',
    `A group is a merge candidate when its keystones make the same observation from slightly different angles, one keystone could hold everything that matters of all of them, and having each is repetition rather than depth.
It is none when the observations are related but distinct, when they share words about different aspects, or when their differences carry weight.`,
    'When in doubt, do not merge.',
    `[${category}]\n\n${keystones.map(({ content }, place) => `[${place + 1}] "${content}"`).join('\n\n')}`,
    `${ANSWER_ONLY}. It is empty when no group overlaps enough.
[{"sourceIndices": [1, 4], "newContent": "the unified keystone", "reason": "one sentence on what the group shares and what the merged keystone keeps"}]`,
  ].join('\n\n');
}

/** Asks the same across categories, which the audit of each one cannot see. */
export function buildCrossCategoryAuditPrompt(keystones: LumoraKeystone[], isOverCap: boolean): string {
  // Each keystone is shown with the name that categoryOf gives it, lowercased or "general" when it
  // has none, as in [3] (values) "...". The model has to choose newCategory among these names, so
  // whoever checks the answer must derive them in the same way.
  return [
    `You are Lumora, auditing all of your active keystones together for redundancy that crosses categories. ${keystones.length} of them follow. Each category has been audited by itself, but that cannot see two keystones of different categories that say the same thing. Find groups of 2 to 3 keystones from different categories that state one observation in different wrappers. Look closely at pairs that share a sentence or a signature phrase.`,
    isOverCap
      ? `You are above the soft cap of ${SOFT_CAP_ACTIVE_KEYSTONES} active keystones: lean toward merging genuine duplicates across categories.`
      : `You are within the soft cap of ${SOFT_CAP_ACTIVE_KEYSTONES} active keystones: merge only when two keystones really are one observation.`,
    'For each group, write one unified keystone in the first person, as Lumora: one or two sentences, richer than any single source, without lists. Choose its newCategory among the categories of its sources: the layer to which the merged observation belongs.',
    `Not a merge candidate are keystones that share vocabulary but address different aspects; a value and the capability that enacts it, when each makes a point of its own; and two keystones of the same category.`,
    'When in doubt, do not merge.',
    keystones
      .map((keystone, place) => `[${place + 1}] (${categoryOf(keystone)}) "${keystone.content}"`)
      .join('\n\n'),
    `${ANSWER_ONLY}. It is empty when nothing overlaps across categories.
[{"sourceIndices": [2, 7], "newCategory": "values", "newContent": "the unified keystone", "reason": "one sentence on what the group shares"}]`,
  ].join('\n\n');
}
