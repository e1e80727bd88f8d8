/** A memory in the archive, as the list shows it. */
export type ArchivedMemory = {
  id: string;
  timestamp: string | null;
  type: string;
  /** The first 300 characters. */
  content: string;
  tags: string[];
  /** Why it was archived; `unknown` where nothing tells. */
  reason: string;
};

/** What `GET /api/archived-memories` answers, newest first. The facets count the whole archive. */
export type ArchivedMemories = {
  entries: ArchivedMemory[];
  total: number;
  offset: number;
  limit: number;
  facets: { reasons: Record<string, number>; types: Record<string, number> };
};

/** The most memories that one request restores or deletes. */
export const MAX_ARCHIVE_IDS = 200;

/** What `POST /api/archived-memories/delete` takes. */
export type MemoriesToDelete = {
  ids: string[];
  /** Also those that are in use, with every copy of what they say. Without it, only what is in the archive goes. */
  isForgetting?: boolean;
};

/** What restoring and deleting answer: how many of the requested memories were in the archive. */
export type ArchiveChange = { restored?: number; deleted?: number; requested: number };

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
