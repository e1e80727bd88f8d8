/** What `GET /api/distillation/status` answers: the run under way, or how the last one has ended. */
export type DistillationState = {
  running: boolean;
  /** Null before the first run; a run that has ended leaves its last one. */
  phase: 'clustering' | 'summarizing' | 'saving' | null;
  totalClusters: number;
  completedClusters: number;
  startedAt: string | null;
  finishedAt: string | null;
  lastResult: {
    topicCount: number;
    totalMemories: number;
    pagesCreated: number;
    topics: { topic: string; memberCount: number; provider: string }[];
  } | null;
  error: string | null;
};

/** What `GET /api/distillation/settings` answers. */
export type DistillationSettings = {
  /** Whether a start of the application may begin a run. */
  enabled: boolean;
  intervalDays: number;
  minMemories: number;
  maxClusters: number;
  lastRunAt: string | null;
};

/** What `GET /api/distillation/topics` answers, the page that changed last first. */
export type DistilledTopics = { topics: { id: string; title: string; createdAt: string }[]; count: number };
