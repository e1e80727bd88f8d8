import type { CloudProvider } from '../../../shared/models/catalog.js';
import type { ProjectEntry } from '../../../shared/projects.js';
import { getJson } from '../lib/api.js';

/** What the home screen knows. Null stands for what the server has not told yet. */
export type Dashboard = {
  userName: string | null;
  /** Empty where there is no key. */
  apiKeys: Partial<Record<CloudProvider, string>> | null;
  memory: { contentEntries: number; memoCount: number; sources: string[] } | null;
  projects: ProjectEntry[] | null;
  keystones: { approved: unknown[]; pending: unknown[] } | null;
  notebookPages: unknown[] | null;
  todos: Todo[] | null;
  latestNews: NewsDigest | null;
  /** Whether the user has made or added any of these. */
  has: Record<keyof typeof LISTS, boolean>;
};

export type Todo = { id: string; text: string; source: string; createdAt: string };
export type NewsDigest = { date: string; storyCount: number; model?: string; ranAt?: string };

/** Tells whether a screen exists, and with it the feature that it shows. */
export type HasView = (view: string) => boolean;

const LISTS = {
  localModels: { view: 'localModels', path: '/api/local-models/list', field: 'models' },
  documents: { view: 'ingestion', path: '/api/list-ingested-documents', field: 'documents' },
  mcpServers: { view: 'mcpServers', path: '/api/mcp-server-list-user', field: 'servers' },
  customNodes: { view: 'customNodes', path: '/api/custom-nodes/list', field: 'nodes' },
  contentPieces: { view: 'contentWriting', path: '/api/content/pieces', field: 'pieces' },
  scheduledTasks: { view: 'scheduledTasks', path: '/api/scheduled-tasks', field: 'tasks' },
};

/** Asks for everything at once. One request that fails costs only its own part. */
export async function loadDashboard(hasView: HasView): Promise<Dashboard> {
  const ask = <T>(path: string) => getJson<T>(path).catch(() => null);
  const askFor = async <T>(view: string, path: string) => (hasView(view) ? ask<T>(path) : null);

  /** The notebook knows profiles by their id, not by the name that the user sees. */
  const askForNotebook = async () => {
    const profile = await askFor<{ id: string }>('notebook', '/api/active-profile');
    return profile && ask<unknown[]>(`/api/notebook/pages?profileId=${encodeURIComponent(profile.id)}`);
  };
  const askForLists = async () => {
    const answers = Object.entries(LISTS).map(async ([name, { view, path, field }]) => {
      const answer = await askFor<Record<string, unknown[]>>(view, path);
      return [name, Boolean(answer?.[field]?.length)];
    });
    return Object.fromEntries(await Promise.all(answers));
  };

  const [identity, settings, memory, projects, keystones, notebookPages, todos, news, has] =
    await Promise.all([
      ask<{ name: string }>('/api/user-profile'),
      ask<Pick<Dashboard, 'apiKeys'>>('/api/settings'),
      ask<Dashboard['memory']>('/api/memory-info'),
      ask<ProjectEntry[]>('/api/projects/list'),
      askFor<Dashboard['keystones']>('keystones', '/api/keystone2/list?scope=global'),
      askForNotebook(),
      askFor<{ todos: Todo[] }>('todos', '/api/todos?status=open&limit=5'),
      askFor<{ digests: NewsDigest[] }>('news', '/api/news/digests'),
      askForLists(),
    ]);
  return {
    userName: identity?.name || null,
    apiKeys: settings?.apiKeys ?? null,
    memory,
    projects,
    keystones,
    notebookPages,
    todos: todos?.todos ?? null,
    latestNews: news?.digests[0] ?? null,
    has,
  };
}

/** What a later load could not find out stays as it was. */
export function mergeDashboards(known: Dashboard | null, loaded: Dashboard): Dashboard {
  const told = Object.entries(loaded).filter(([, value]) => value !== null);
  return { ...(known ?? loaded), ...Object.fromEntries(told) };
}
