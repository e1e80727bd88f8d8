/*
 * Collects merge proposals from a model in two passes that share one list. The first pass asks
 * about each given category, the second about the active keystones that no proposal has claimed
 * yet, so searchCategories has to run before searchAcrossCategories. Nothing is merged here: the
 * caller reads the proposals from `merges`, and from `calls` whether the model answered at all. A
 * failed call is logged and counts as an answer without proposals.
 */
import type { LumoraKeystone } from '#shared/lumora/lumora-identity.js';
import { countOf } from '#shared/texts/count-of.js';
import { errorMessage, isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { WriteMemo } from '../../models/memos/write-memo.js';
import { parseModelList, requireModelList } from '../../models/model-output/parse-model-list.js';
import { hydrateIndices } from '../llm-refs/llm-refs.js';
import { buildAuditPrompt, buildCrossCategoryAuditPrompt } from './audit-prompts.js';
import type { Disposition } from './dispositions.js';
import { categoryOf, SOFT_CAP_ACTIVE_KEYSTONES } from './keystone-groups.js';
import { BROKE_OFF, type MemoQuestion, requestMemo } from './request-memo.js';

const MAX_MERGES_WITHIN_CATEGORIES = 3;
const MAX_MERGES_ACROSS_CATEGORIES = 2;
const MAX_MERGE_SOURCES = 4;
/** With fewer left, there is too little to compare. */
export const CROSS_CATEGORY_MIN_ACTIVE = 6;

export type Merge = Disposition & { source: 'pairwise-audit' | 'pairwise-audit-cross' };

type AuditedKeystones = {
  writeMemo: WriteMemo;
  active: LumoraKeystone[];
  /** Those to look at by themselves. */
  categories: [name: string, keystones: LumoraKeystone[]][];
  log: (line: string) => void;
};

/** Asks Lumora which of her keystones say the same. Each becomes part of one merge at most. */
export function createMergeFinder({ writeMemo, active, categories, log }: AuditedKeystones) {
  const merges: Merge[] = [];
  // Tells "nothing to merge" from "no answer": an empty JSON list raises answered, a failed call
  // sets failure, and a later failure replaces an earlier one.
  const calls: { answered: number; failure?: string } = { answered: 0 };
  // Settled once for both passes, whatever they propose: 40 active keystones are within the cap,
  // 41 are above it.
  const isOverCap = active.length > SOFT_CAP_ACTIVE_KEYSTONES;

  async function searchCategories(): Promise<void> {
    for (const [category, keystones] of categories) {
      const question = {
        system: buildAuditPrompt(category, keystones, isOverCap, active.length),
        prompt: 'Audit the keystones above and answer with the JSON array of merge proposals only.',
        feature: 'lumora-pairwise-audit',
      };
      for (const element of await ask(question, `model call failed for category ${category}`)) {
        const sources = findSources(element, keystones);
        if (sources.length >= 2) accept(element, sources, category, 'pairwise-audit');
        // Measured on the shared list, which is right as long as this pass runs first. Returning
        // here also spares the model calls for the categories that are left.
        if (merges.length === MAX_MERGES_WITHIN_CATEGORIES) return;
      }
    }
  }

  async function searchAcrossCategories(): Promise<void> {
    const pool = active.filter(({ id }) => !isTaken(id));
    if (pool.length < CROSS_CATEGORY_MIN_ACTIVE) return;
    const question = {
      system: buildCrossCategoryAuditPrompt(pool, isOverCap),
      prompt:
        'Audit the keystones above for cross-category redundancy and answer with the JSON array of merge proposals only.',
      feature: 'lumora-pairwise-audit-cross',
    };
    // Counted apart from `merges`, which may already hold three from the first pass; together the
    // passes yield five at most.
    let count = 0;
    for (const element of await ask(question, 'cross-category model call failed')) {
      const sources = findSources(element, pool);
      const names = sources.map(categoryOf);
      // Two of three sources may share a category, as long as the group spans two. A group that
      // findSources emptied has no names and is dropped here too.
      if (new Set(names).size < 2) continue;
      const wanted = textOf(element.newCategory).toLowerCase();
      // A category that none of the sources has is not taken over: for sources in "values" and
      // "voice", an answer of "humor" becomes "values", that of the first.
      accept(element, sources, names.includes(wanted) ? wanted : names[0]!, 'pairwise-audit-cross');
      count++;
      if (count === MAX_MERGES_ACROSS_CATEGORIES) break;
    }
    log(`Phase 5e: cross-category pass over ${pool.length} keystones proposed ${countOf(count, 'merge')}`);
  }

  /** The proposals that hold a text. A failed call costs only its own. */
  async function ask(question: MemoQuestion, failure: string): Promise<JsonRecord[]> {
    try {
      const { memo, truncated } = await requestMemo({ writeMemo }, question);
      // A truncated answer is still used if a list can be read from it; otherwise the error says
      // that it broke off rather than that it was malformed.
      if (truncated && !parseModelList(memo)) throw new Error(BROKE_OFF);
      const proposals = requireModelList(memo);
      calls.answered += 1;
      return proposals.filter(isRecord).filter(({ newContent }) => textOf(newContent).trim());
    } catch (error) {
      calls.failure = errorMessage(error);
      log(`Phase 5e: ${failure}: ${calls.failure}`);
      return [];
    }
  }

  function findSources({ sourceIndices, sourceIds }: JsonRecord, shown: LumoraKeystone[]): LumoraKeystone[] {
    const ids = hydrateIndices(sourceIndices, sourceIds, shown, MAX_MERGE_SOURCES);
    // One claimed keystone drops the whole group. If a and b are taken, a proposal of b, c and d
    // is not cut down to c and d, because its text was written for all three.
    return ids.some(isTaken) ? [] : ids.map((id) => shown.find((keystone) => keystone.id === id)!);
  }

  function isTaken(id: string): boolean {
    return merges.some(({ ids }) => ids.includes(id));
  }

  function accept(
    { newContent, reason }: JsonRecord,
    sources: LumoraKeystone[],
    newCategory: string,
    source: Merge['source'],
  ): void {
    const ownReason = source === 'pairwise-audit' ? 'Pairwise audit' : 'Pairwise audit (cross-category)';
    merges.push({
      ids: sources.map(({ id }) => id),
      newContent: textOf(newContent),
      newCategory,
      reason: textOf(reason).trim() || ownReason,
      source,
    });
  }

  // Both are the live objects that the searches fill, so they are complete only once the awaited
  // searches have ended.
  return { merges, calls, searchCategories, searchAcrossCategories };
}
