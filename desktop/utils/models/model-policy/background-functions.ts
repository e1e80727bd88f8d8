import type { CloudChain } from './cloud-chains.js';
import * as chains from './cloud-chains.js';

/** One kind of work that runs on the user's behalf and needs a model. */
export type BackgroundFunction = {
  key: string;
  label: string;
  /** The module that picks the model. */
  site: string;
  /** The processing dial counts and switches it. */
  governed: boolean;
  /** Its call site asks `resolveFor`, so that an assignment takes effect. */
  migrated?: boolean;
  /** Not migrated, but it follows `useLocalProcessing` with whichever local model is loaded. */
  readsLegacyToggle?: boolean;
  /** It posts its work to that function and runs on its model. */
  delegatesTo?: string;
  ungovernedReason?: string;
  /** The tags under which the usage ledger records its model calls. */
  usageFeatures: string[];
  cloudModel: CloudChain;
};

/** In the order of every listing and report. */
const FUNCTIONS = [
  {
    key: 'categorySummary',
    label: 'Project category summaries',
    site: 'routes/projects',
    governed: true,
    migrated: true,
    usageFeatures: ['category-summary'],
    cloudModel: chains.processing,
  },
  {
    key: 'dailyInsight',
    label: 'Daily Insight',
    site: 'routes/daily-insight',
    governed: true,
    migrated: true,
    usageFeatures: ['daily-insight'],
    cloudModel: chains.dailyInsight,
  },
  {
    key: 'proposalMiner',
    label: 'Proposal Miner',
    site: 'routes/proposal-miner',
    governed: true,
    migrated: true,
    usageFeatures: ['proposal-mining'],
    cloudModel: chains.processing,
  },
  {
    key: 'dreamCycle',
    label: 'Dream Cycle / consolidation',
    site: 'routes/jobs',
    governed: true,
    delegatesTo: 'memoGeneration',
    usageFeatures: [
      'consolidation-memo',
      'archive-review-scoring',
      'lumora-convergence',
      'identity-brief',
      'journal-reflection',
      'memory-quality-scoring',
      'keystone-audit-sweep',
      'keystone-expiry-checkin',
      'lumora-keystone-revision',
      'lumora-pairwise-audit',
      'cc-import-observation',
    ],
    cloudModel: chains.processing,
  },
  {
    key: 'ideaMiner',
    label: 'Idea Miner',
    site: 'routes/idea-miner',
    governed: true,
    migrated: true,
    usageFeatures: ['idea-mining'],
    cloudModel: chains.ideaMiner,
  },
  {
    key: 'memoGeneration',
    label: 'Memo generation',
    site: 'routes/memory',
    governed: true,
    migrated: true,
    usageFeatures: ['hyde-recall'],
    cloudModel: chains.memoGeneration,
  },
  {
    key: 'distillation',
    label: 'Distillation',
    site: 'routes/distillation',
    governed: true,
    migrated: true,
    usageFeatures: ['distillation-cluster-synthesis'],
    cloudModel: chains.processing,
  },
  {
    key: 'scheduledTasks',
    label: 'Scheduled tasks',
    site: 'utils/scheduled-task-runner',
    governed: true,
    delegatesTo: 'memoGeneration',
    usageFeatures: ['scheduled-task'],
    cloudModel: chains.processing,
  },
  {
    key: 'keystoneMiner',
    label: 'Keystone Miner',
    site: 'routes/keystone-miner',
    governed: true,
    migrated: true,
    usageFeatures: ['keystone-mining'],
    cloudModel: chains.keystoneMiner,
  },
  {
    key: 'timeline',
    label: 'Timeline synthesis',
    site: 'routes/timeline',
    governed: true,
    migrated: true,
    usageFeatures: ['timeline-scan'],
    cloudModel: chains.timeline,
  },
  {
    key: 'profileProse',
    label: 'Profile prose',
    site: 'routes/profile',
    governed: false,
    readsLegacyToggle: true,
    ungovernedReason: 'Eight inline provider-prefix sniffs on processingModel.',
    usageFeatures: ['profile-finalize', 'profile-identity-summary'],
    cloudModel: chains.profileProse,
  },
  {
    key: 'threadBrief',
    label: 'Thread briefs',
    site: 'memory/context-bundle',
    governed: true,
    migrated: true,
    usageFeatures: ['thread-brief'],
    cloudModel: chains.threadBrief,
  },
  {
    key: 'newsDigest',
    label: 'News digests',
    site: 'routes/news',
    governed: true,
    migrated: true,
    usageFeatures: ['news-scan', 'news-overview'],
    cloudModel: chains.newsDigest,
  },
  {
    key: 'lumoraChat',
    label: 'Lumora chat',
    site: 'components/LumoraChat',
    governed: false,
    ungovernedReason: 'Interactive; Phase 3 filters the dropdown rather than forcing a model.',
    usageFeatures: [],
    cloudModel: chains.lumoraChat,
  },
] as const satisfies readonly BackgroundFunction[];

export const REGISTRY: readonly BackgroundFunction[] = FUNCTIONS;

export type FunctionKey = (typeof FUNCTIONS)[number]['key'];

export function getBackgroundFunction(key: string): BackgroundFunction {
  const found = REGISTRY.find((entry) => entry.key === key);
  if (!found) throw new Error(`model-policy: unknown function key "${key}"`);
  return found;
}

export function listFunctions() {
  return REGISTRY.map((entry) => ({
    key: entry.key,
    label: entry.label,
    site: entry.site,
    governed: entry.governed,
    migrated: entry.migrated ?? false,
    ungovernedReason: entry.ungovernedReason ?? null,
    usageFeatures: entry.usageFeatures,
  }));
}
