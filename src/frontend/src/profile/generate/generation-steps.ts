type GenerationStep = {
  name: string;
  description: string;
  /** What is told of the step once it is done. */
  describe?: (memories: number) => string;
  /** How long it is shown at most. Without a limit it lasts until the server answers. */
  shownMs?: number;
};

/** The server does all of them in one request; they tell the user what is being done with their memories. */
export const PROFILE_GENERATION_STEPS: readonly GenerationStep[] = [
  {
    name: 'Loading Memory Archive',
    description: 'Scanning your conversation history and memories...',
    describe: (memories) => `Loaded ${memories.toLocaleString()} memory entries`,
    shownMs: 1000,
  },
  {
    name: 'Filtering Relevant Content',
    description: 'Identifying identity, goals, preferences, and key patterns...',
    shownMs: 1500,
  },
  {
    name: 'Removing Duplicates',
    description: 'Cleaning up redundant entries and merging similar content...',
    shownMs: 800,
  },
  {
    name: 'AI Analysis',
    description: 'Sending data to LLM for analysis and summarization...',
    describe: () => 'AI analysis complete',
  },
  {
    name: 'Structuring Profile',
    description: 'Organizing insights into exportable format...',
    describe: () => 'Profile ready for export',
  },
];

/** The one that takes long, and in which everything fails that can. */
export const ANALYSIS = PROFILE_GENERATION_STEPS.findIndex(({ shownMs }) => shownMs === undefined);

/** The step that is shown as under way. */
export function findStep(elapsedMs: number): number {
  let endMs = 0;
  return PROFILE_GENERATION_STEPS.findIndex(({ shownMs = Number.POSITIVE_INFINITY }) => {
    endMs += shownMs;
    return elapsedMs < endMs;
  });
}
