import type { NodeData } from '#shared/graph/graph-records.js';
import type { KeptFreshness } from '../../kit/marks/freshness.js';

/** The answer of `/api/context-profile`, kept in the node so that the history of a chat can tell it without waiting. */
export type ContextProfileData = NodeData & {
  identity?: { name?: string; profession?: string; primaryFocus?: string; aiSummary?: string };
  surface?: { keystoneBullets?: string[]; conversationSummaries?: { title: string; recap: string }[] };
  profile?: {
    tools?: { development_tools?: string[]; platforms_used?: string[]; custom_tools?: string[] };
    values?: string[];
    domains?: string[];
    communicationStyle?: { tone?: string };
    workingPatterns?: { approach?: string; notes?: string };
  };
  dynamicContext?: {
    todayFocus?: string;
    currentBlockers?: string[];
    nextMilestones?: string[];
    workMode?: string;
    lastUpdated?: string | null;
  };
  interactionPrefs?: {
    formatPref?: string;
    autonomyLevel?: string;
    uncertaintyHandling?: string;
    debuggingStyle?: string;
    tone?: string;
  };
  microRendering?: string;
  contextMetadata?: {
    hasProfile?: boolean;
    generatedAt?: string | null;
    generationMethod?: string | null;
  };
  sectionFreshness?: Record<string, KeptFreshness>;
  showDetails?: boolean;
  /** By the key of the section. */
  expandedSections?: Record<string, boolean>;
};
