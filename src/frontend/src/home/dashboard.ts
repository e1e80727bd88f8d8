import type { MemoryStats } from '../../../shared/memory-stats.js';
import type { CloudProvider } from '../../../shared/models/catalog.js';
import type { ProjectEntry } from '../../../shared/projects.js';

/** What the home screen knows. Null stands for what the server has not told yet. */
export type Dashboard = {
  userName: string | null;
  /** Empty where there is no key. */
  apiKeys: Record<CloudProvider, string> | null;
  memory: MemoryStats | null;
  projects: ProjectEntry[] | null;
  keystones: { approved: unknown[]; pending: unknown[] } | null;
  notebookPageCount: number | null;
  todos: Todo[] | null;
  latestNews: NewsDigest | null;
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

export type Todo = { id: string; text: string; source: string; createdAt: string };
export type NewsDigest = { date: string; storyCount: number; model?: string; ranAt?: string };
