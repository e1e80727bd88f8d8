import type { KeystoneList } from '#shared/memory/keystones.js';
import type { MemoryStats } from '#shared/memory/memory-stats.js';
import type { CloudProvider } from '#shared/models/catalog.js';
import type { NewsDigestSummary } from '#shared/news/news.js';
import type { ProjectEntry } from '#shared/projects/projects.js';

/** What the home screen knows. Null stands for what the server has not told yet. */
export type Dashboard = {
  userName: string | null;
  /** The keys as the settings show them, each empty where there is none. */
  apiKeys: Record<CloudProvider, string> | null;
  memory: MemoryStats | null;
  projects: ProjectEntry[] | null;
  keystones: KeystoneList | null;
  notebookPageCount: number | null;
  latestNews: NewsDigestSummary | null;
  /** Whether the user has made or added any of these. */
  has: Record<
    | 'localModels'
    | 'documents'
    | 'mcpServers'
    | 'customNodes'
    | 'contentPieces'
    | 'scheduledTasks'
    | 'lumoraChats',
    boolean
  >;
};
