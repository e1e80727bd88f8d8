import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import type { ProjectCategory } from '../../../src/shared/projects.js';
import type { TryRoutedLocal } from '../../memory/local-generation.js';
import type { Settings } from '../../settings/settings.js';
import { isLocalModelId } from '../model-id/model-id.js';
import { resolveFor, withUsableKey } from '../model-policy/resolve-model.js';
import type { ProviderClients } from '../providers/provider-clients.js';
import type { UsageLog } from '../usage-log/usage-log.js';
import { buildSummaryPrompts } from './category-summary-prompt.js';
import { hydrateCategoryDefaults } from './project-categories.js';
import type { ProjectIndex } from './project-index.js';

export type CategorySummaries = ReturnType<typeof createCategorySummaries>;

export type CategorySummaryServices = {
  projectIndexUtils: Pick<ProjectIndex, 'loadProjectsIndex' | 'updateProjectsIndex'>;
  settingsManager: Pick<Settings, 'getSettings'>;
  providers: Pick<ProviderClients, 'generateOnce'>;
  usageLog: Pick<UsageLog, 'recordUsage'>;
  localInference?: unknown;
  tryRoutedLocal?: TryRoutedLocal;
  debugLog: DebugLog;
};

const FEATURE = 'category-summary';
const MAX_TOKENS = 2048;

/** Has a model condense the shared notes of a category, which are too long to go with every chat. */
export function createCategorySummaries(services: CategorySummaryServices) {
  const { projectIndexUtils, settingsManager, providers, usageLog, debugLog } = services;
  /** The last run of each category since the server started. */
  const latestRuns = new Map<string, symbol>();

  /** Runs in the background and never rejects: its outcome stands in the category. */
  async function regenerateCategorySummary(categoryId: string): Promise<void> {
    const run = Symbol(categoryId);
    latestRuns.set(categoryId, run);
    try {
      const outcome = await summarize(categoryId);
      // Of two runs the later one knows the newer notes.
      if (latestRuns.get(categoryId) === run) await storeOutcome(categoryId, outcome);
    } catch {
      debugLog('[categories] summary not stored');
      if (latestRuns.get(categoryId) === run) latestRuns.delete(categoryId);
    }
  }

  /** A run that failed leaves the previous summary in use. */
  async function summarize(categoryId: string): Promise<Partial<ProjectCategory>> {
    try {
      const { categories = [] } = await projectIndexUtils.loadProjectsIndex();
      const category = categories.map(hydrateCategoryDefaults).find(({ id }) => id === categoryId);
      return {
        contextSummary: category?.contextBlocks.length ? await askModel(category) : '',
        contextSummaryUpdatedAt: new Date().toISOString(),
        contextSummaryStatus: 'idle',
      };
    } catch {
      debugLog('[categories] summary failed');
      return { contextSummaryStatus: 'failed' };
    }
  }

  async function askModel(category: Required<ProjectCategory>): Promise<string> {
    const { system, prompt } = buildSummaryPrompts(category);
    const settings = settingsManager.getSettings();
    const model = withUsableKey(resolveFor('categorySummary', settings), settings);
    let summary: string | null | undefined;
    if (isLocalModelId(model)) {
      // Notes that are meant for this machine never go to a provider instead.
      summary = await services.tryRoutedLocal?.({
        routed: model,
        settings,
        localInference: services.localInference,
        systemPrompt: system,
        userMessage: prompt,
        maxTokens: MAX_TOKENS,
        usageLog,
        feature: FEATURE,
        debugLog,
        tag: 'CategorySummary',
      });
    } else {
      const { text, ...call } = await providers.generateOnce({
        model,
        system,
        prompt,
        maxTokens: MAX_TOKENS,
      });
      void usageLog.recordUsage({ ...call, route: '/api/category-summary', feature: FEATURE });
      summary = text;
    }
    if (!summary?.trim()) throw new Error('The model wrote no summary');
    return summary.trim();
  }

  async function storeOutcome(categoryId: string, outcome: Partial<ProjectCategory>): Promise<void> {
    await projectIndexUtils.updateProjectsIndex((index) => {
      const category = index.categories?.find(({ id }) => id === categoryId);
      if (category) Object.assign(category, outcome);
      return index;
    });
  }

  /** The category as the interface shows it. A run that no longer goes on, as after a restart, has failed. */
  function describeCategory(category: ProjectCategory): Required<ProjectCategory> {
    const described = hydrateCategoryDefaults(category);
    const isLost = described.contextSummaryStatus === 'generating' && !latestRuns.has(category.id);
    return isLost ? { ...described, contextSummaryStatus: 'failed' } : described;
  }

  return { regenerateCategorySummary, describeCategory };
}
