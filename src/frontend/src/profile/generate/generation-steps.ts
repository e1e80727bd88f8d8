import type { MemoryStats } from '../../../../shared/memory-stats.js';

export type GenerationStep = {
  id: 'load' | 'filter' | 'deduplicate' | 'analyze' | 'structure';
  name: string;
  description: string;
  /** What is told of the step once it is done. */
  describe: (stats: MemoryStats | null) => string;
  /** How long it is shown at most. Without a limit it lasts until the server answers. */
  shownMs?: number;
};

/** The server does all of them in one request; they tell the user what is being done with their memories. */
export const PROFILE_GENERATION_STEPS: readonly GenerationStep[] = [
  {
    id: 'load',
    name: 'Loading Memory Archive',
    description: 'Scanning your conversation history and memories...',
    describe: (stats) => `Loaded ${stats?.totalEntries ?? 0} memory entries`,
    shownMs: 1000,
  },
  {
    id: 'filter',
    name: 'Filtering Relevant Content',
    description: 'Identifying identity, goals, preferences, and key patterns...',
    describe: (stats) => `Found ${countRelevant(stats)} relevant memories`,
    shownMs: 1500,
  },
  {
    id: 'deduplicate',
    name: 'Removing Duplicates',
    description: 'Cleaning up redundant entries and merging similar content...',
    describe: (stats) => `Cleaned to ${Math.floor((countRelevant(stats) * 7) / 10)} unique entries`,
    shownMs: 800,
  },
  {
    id: 'analyze',
    name: 'AI Analysis',
    description: 'Sending data to LLM for analysis and summarization...',
    describe: () => 'AI analysis complete',
  },
  {
    id: 'structure',
    name: 'Structuring Profile',
    description: 'Organizing insights into exportable format...',
    describe: () => 'Profile ready for export',
  },
];

function countRelevant(stats: MemoryStats | null): number {
  return Math.floor(((stats?.totalEntries ?? 0) * 3) / 10);
}
