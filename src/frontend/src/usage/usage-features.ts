import { JOB_NAMES } from '#shared/jobs/job-names.js';
import { CHAT_PATHS, mapBy } from '#shared/models/catalog.js';
import type { UsageBucket } from '#shared/models/usage.js';
import { ownValue } from '#shared/values/unknown-values.js';

type UsageFeatureClass = 'interactive' | 'background' | 'unlabeled';

/** Calls that the user started, by the names under which the log keeps them, with what the user calls them. */
const INTERACTIVE_USAGE_FEATURES: Record<string, string> = {
  'lumora-chat': 'Lumora chat',
  'lumora-chat-continue': 'Lumora chat, continued',
  'lumora-global': 'Lumora panel',
  'lumora-global-retry': 'Lumora panel, second try',
  ...mapBy(
    (id) => CHAT_PATHS[id].slice('/api/'.length),
    ({ family }) => `${family} chat`,
  ),
  'local-chat': 'Local chat',
  roundtable: 'Roundtable',
  'roundtable-fanout': 'Roundtable participants',
  'roundtable-synthesis': 'Roundtable synthesis',
  'tavily-search': 'Web search',
  'manual-memo': 'Memos',
  ...mapBy(
    (id) => `side-quest-${id}`,
    ({ family }) => `Reflections by ${family}`,
  ),
  'side-quest-local': 'Reflections by local models',
  'image-gen': 'Image generation',
  'glimmerwork-piece': 'Glimmerwork',
  'custom-node-builder': 'Node builder',
  'mcp-server-builder': 'MCP server builder',
  'health-check': 'Connection test',
  'document-ingestion-analysis': 'Document import',
  'news-deep-read': 'News, read in full',
  'news-deep-read-tavily': 'News, read in full: page',
  'bio-generate': 'Bio',
  'bio-refine': 'Bio: revision',
  'twitter-import-sync': 'X import',
  'tweet-tone-analysis': 'Tweets: tone',
  ikigai: 'Ikigai',
  'daily-insight': 'Daily Insight',
  'idea-mining': 'Ideas from old chats',
  'proposal-mining': 'Ideas that fit you',
  'interests-mining': 'Interests: suggestions',
  'timeline-scan': 'Timeline scan',
  'profile-finalize': 'Profile finalize',
  'profile-identity-summary': 'Profile: portrait',
  'profile-micro-prompt': 'Profile: short text',
  'profile-propose-updates': 'Profile: proposals',
  'profile-suggest': 'Profile: suggested answers',
  'profile-pii-scrub': 'Profile: check before export',
  'export-redaction-classification': 'Claude Code export: check',
  'content-writing-compose': 'Writing: composed text',
  'content-writing-draft': 'Writing: draft',
  'content-writing-refine': 'Writing: revision',
  'content-writing-finalize': 'Writing: final text',
  'content-writing-qa-questions': 'Writing: questions',
  'content-writing-tone-analysis': 'Writing: tone',
  'content-writing-research': 'Writing: research',
  'content-writing-research-tavily': 'Writing: web research',
  'content-writing-fact-check-lane1': 'Writing: fact check',
  'content-writing-fact-check-lane2': 'Writing: fact check with sources',
  'content-writing-fact-check-tavily': 'Writing: sources for the fact check',
  'content-writing-fact-check-fixes': 'Writing: corrections',
  'content-writing-seed-extraction': 'Writing: keywords',
  'content-writing-semrush': 'Writing: keyword figures',
  'content-writing-semrush-rank': 'Writing: keyword ranks',
};

/** All others run by themselves too; they are shown under the name in the log. */
const BACKGROUND_USAGE_FEATURES: Record<string, string> = {
  'memo-generation': 'Auto-memo generation',
  'auto-memo': 'Auto-memo',
  distillation: 'Distillation',
  'distillation-cluster-synthesis': `${JOB_NAMES.distillation}: pages`,
  'keystone-mining': 'Keystone mining',
  'thread-brief': 'Conversation briefs',
  'hyde-recall': 'Recall',
  'category-summary': 'Project category summaries',
  'scheduled-task': 'Scheduled tasks',
  'news-scan': 'News',
  'news-scan-tavily': 'News search',
  'news-overview': 'News overview',
  embedding: 'Embeddings',
  'consolidation-memo': JOB_NAMES['consolidation-write'],
  'memory-quality-scoring': `${JOB_NAMES['dream-cycle']}: worth of memories`,
  'archive-review-scoring': 'Archive: second look',
  'keystone-audit-sweep': `${JOB_NAMES['dream-cycle']}: keystones that disagree`,
  'keystone-expiry-checkin': `${JOB_NAMES['dream-cycle']}: outdated keystones`,
  ...mapBy(
    (id) => `self-note-${id}`,
    ({ family }) => `${family}: notes about itself`,
  ),
  'identity-brief': 'Lumora: brief about you',
  'journal-reflection': 'Lumora: reflections on the journal',
  'lumora-convergence': 'Lumora: shared observations',
  'lumora-keystone-revision': 'Lumora: revised keystones',
  'lumora-pairwise-audit': 'Lumora: keystones to merge',
  'lumora-pairwise-audit-cross': 'Lumora: keystones to merge, across categories',
  'lumora-pending-review': 'Lumora: proposed keystones',
  'cc-import-observation': 'Claude Code import: observations',
  'tweet-drafter': 'Tweets: daily draft',
  'twitter-import-auto': 'X import, by itself',
  'twitter-trends-scan': 'Twitter Trends',
  'twitter-trends-overview': 'Twitter Trends overview',
};

export function usageFeatureClass(feature: string | null): UsageFeatureClass {
  if (!feature || feature === 'unlabeled') return 'unlabeled';
  return Object.hasOwn(INTERACTIVE_USAGE_FEATURES, feature) ? 'interactive' : 'background';
}

/** What the user has started by hand counts as interactive, also where the feature mostly runs by itself. */
export function sumUsageClass(
  byFeature: readonly Pick<UsageBucket, 'key' | 'calls' | 'cost' | 'byHand'>[],
  usageClass: UsageFeatureClass,
): { calls: number; cost: number } {
  const total = { calls: 0, cost: 0 };
  for (const { key, calls, cost, byHand = { calls: 0, cost: 0 } } of byFeature) {
    if (usageFeatureClass(key) === usageClass) {
      total.calls += calls - byHand.calls;
      total.cost += cost - byHand.cost;
    }
    if (usageClass === 'interactive') {
      total.calls += byHand.calls;
      total.cost += byHand.cost;
    }
  }
  return total;
}

export function usageFeatureLabel(feature: string): string {
  if (feature === 'unlabeled') return 'Unlabeled';
  return (
    ownValue(INTERACTIVE_USAGE_FEATURES, feature) ?? ownValue(BACKGROUND_USAGE_FEATURES, feature) ?? feature
  );
}
