/** A memory in the archive, as the list shows it. */
export type ArchivedMemory = {
  id: string;
  timestamp: string | null;
  type: string;
  /** The first 300 characters in a list, all of them where one memory is asked for. */
  content: string;
  tags: string[];
  /** Of the conversation that it is from, where it has a name. */
  title?: string;
  /** Why it was archived; `unknown` where nothing tells. */
  reason: string;
};

/** What `GET /api/archived-memories/:id` answers. */
export type WholeArchivedMemory = ArchivedMemory & {
  /** The memory that says the same and was kept, where this one was archived as a repetition. */
  keptCopy: ArchivedMemory | null;
};

type ArchiveCounts = { reasons: Record<string, number>; types: Record<string, number> };

/** What `GET /api/archived-memories` answers, newest first. The facets count the whole archive. */
export type ArchivedMemories = {
  entries: ArchivedMemory[];
  total: number;
  offset: number;
  limit: number;
  facets: ArchiveCounts;
  /** The same counts for the memories that hold the text that is searched for. */
  found?: ArchiveCounts;
};

/** What `GET /api/archived-memories/ids` answers: all that the same filter finds, newest first. */
export type ArchivedIds = { ids: string[] };

/** The most memories that one request restores or deletes. */
export const MAX_ARCHIVE_IDS = 200;

/** What `POST /api/archived-memories/delete` takes. */
export type MemoriesToDelete = {
  ids: string[];
  /** With every copy of what they say. */
  isForgetting?: boolean;
  /** Spares those that were restored since the list of the archive was read. */
  onlyArchived?: boolean;
};

/** What archiving, restoring and deleting answer: how many of the requested memories have changed. */
export type ArchiveChange = { archived?: number; restored?: number; deleted?: number; requested: number };

/** What `POST /api/archived-memories/purge` answers. */
export type ArchivePurge = {
  /** Nothing was changed. */
  dryRun: boolean;
  archived: number;
  newlyStamped: number;
  alreadyStamped: number;
  eligible: number;
  /** Left for a later run. */
  capped: number;
  deleted: number;
  retentionDays: number;
  maxDeletePerRun: number;
};
