import { isDeepStrictEqual } from 'node:util';
import type { DebugLog } from '#base/debug-log.js';
import type { ProjectCategory } from '#shared/projects/projects.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { requireWrittenText } from '../../models/model-output/require-written-text.js';
import type { WriteText } from '../../models/model-policy/write-text.js';
import { buildSummaryPrompts } from './category-summary-prompt.js';
import { hydrateCategoryDefaults, type WholeCategory } from './project-categories.js';
import type { ProjectIndex } from './project-index.js';

export type CategorySummaries = ReturnType<typeof createCategorySummaries>;

export type CategorySummaryServices = {
  projectIndexUtils: Pick<ProjectIndex, 'loadProjectsIndex' | 'updateProjectsIndex'>;
  writeText: WriteText;
  debugLog: DebugLog;
};

const MAX_TOKENS = 2048;

/** Has a model condense the shared notes of a category, which are too long to go with every chat. */
export function createCategorySummaries(services: CategorySummaryServices) {
  const { projectIndexUtils, writeText, debugLog } = services;
  /** The last run of each category since the server started. */
  const latestRuns = new Map<string, symbol>();

  /** Runs in the background and never rejects: its outcome stands in the category. */
  async function regenerateCategorySummary(categoryId: string): Promise<void> {
    const run = Symbol(categoryId);
    latestRuns.set(categoryId, run);
    try {
      const { categories = [] } = await projectIndexUtils.loadProjectsIndex();
      const category = categories.map(hydrateCategoryDefaults).find(({ id }) => id === categoryId);
      if (!category) return;
      const outcome = await summarize(category);
      // Of two runs the later one knows the newer notes.
      if (latestRuns.get(categoryId) === run) await storeOutcome(category, outcome);
    } catch {
      debugLog('[categories] summary not stored');
      if (latestRuns.get(categoryId) === run) latestRuns.delete(categoryId);
    }
  }

  /** A run that failed leaves the previous summary in use. */
  async function summarize(category: WholeCategory): Promise<Partial<ProjectCategory>> {
    try {
      return {
        contextSummary: category.contextBlocks.length ? await askModel(category) : '',
        contextSummaryUpdatedAt: new Date().toISOString(),
        contextSummaryStatus: 'idle',
        contextSummaryError: undefined,
      };
    } catch (error) {
      debugLog('[categories] summary failed');
      return { contextSummaryStatus: 'failed', contextSummaryError: errorMessage(error) };
    }
  }

  async function askModel(category: WholeCategory): Promise<string> {
    const { text, isTruncated } = await writeText({
      functionKey: 'categorySummary',
      ...buildSummaryPrompts(category),
      maxTokens: MAX_TOKENS,
      feature: 'category-summary',
      route: '/api/category-summary',
    });
    // It would stand in for notes of which it lacks the end.
    if (isTruncated) throw new Error('The summary broke off');
    return requireWrittenText(text);
  }

  async function storeOutcome(
    { id, contextBlocks }: WholeCategory,
    outcome: Partial<ProjectCategory>,
  ): Promise<void> {
    await projectIndexUtils.updateProjectsIndex((index) => {
      const category = index.categories?.find((each) => each.id === id);
      // A note that was taken out at this moment must not come back in the summary.
      const isUpToDate = category && isDeepStrictEqual(category.contextBlocks ?? [], contextBlocks);
      if (isUpToDate) Object.assign(category, outcome);
      return index;
    });
  }

  /** The category as the interface shows it. A run that no longer goes on, as after a restart, has failed. */
  function describeCategory(category: ProjectCategory): WholeCategory {
    const described = hydrateCategoryDefaults(category);
    const isLost = described.contextSummaryStatus === 'generating' && !latestRuns.has(category.id);
    return isLost ? { ...described, contextSummaryStatus: 'failed' } : described;
  }

  return { regenerateCategorySummary, describeCategory };
}
