import { useEffect, useReducer } from 'react';
import type { MemoryStats } from '../../../shared/memory-stats.js';
import type { NotebookTree } from '../../../shared/notebook.js';
import type { ActiveProfile, UserIdentity } from '../../../shared/user-profile.js';
import { useSettings } from '../lib/settings.js';
import { reloadAnswers, useAnswer, useFirstLoad } from '../lib/use-answer.js';
import { useProjects } from '../projects/project-list.js';
import type { Dashboard, NewsDigest, Todo } from './dashboard.js';
import { createDashboardWatch } from './dashboard-watch.js';

const WATCH_INTERVAL_MS = 60_000;

/** Null until the first load has ended. Loads again when the user comes back to the window and when there is news. */
export function useDashboard(): Dashboard | null {
  const user = useAnswer<UserIdentity>('/api/user-profile');
  const settings = useSettings();
  const memory = useAnswer<MemoryStats>('/api/memory-info');
  const projects = useProjects();
  const keystones = useAnswer<NonNullable<Dashboard['keystones']>>('/api/keystone2/list?scope=global');
  // The notebook knows profiles by their id, not by the name that the user sees.
  const profile = useAnswer<ActiveProfile>('/api/active-profile');
  const notebook = useAnswer<NotebookTree>(
    profile.data && `/api/notebook/tree?profileId=${encodeURIComponent(profile.data.id)}`,
  );
  const todos = useAnswer<{ todos: Todo[] }>('/api/todos?status=open&limit=5');
  const news = useAnswer<{ digests: NewsDigest[] }>('/api/news/digests');
  const has = {
    localModels: useHasAny('/api/local-models/list', 'models'),
    documents: useHasAny('/api/list-ingested-documents', 'documents'),
    mcpServers: useHasAny('/api/mcp-server-list-user', 'servers'),
    customNodes: useHasAny('/api/custom-nodes/list', 'nodes'),
    contentPieces: useHasAny('/api/content/pieces', 'pieces'),
    scheduledTasks: useHasAny('/api/scheduled-tasks', 'tasks'),
    lumoraChats: useHasAny('/api/lumora-global/conversations', 'conversations'),
  };
  useReloads();

  const answers = [user, settings, memory, projects, keystones, profile, notebook, todos, news];
  if (useFirstLoad(answers.some(({ isLoading }) => isLoading))) return null;
  return {
    userName: user.data?.name || null,
    apiKeys: settings.data?.apiKeys ?? null,
    memory: memory.data,
    projects: projects.data,
    keystones: keystones.data,
    notebookPageCount: notebook.data?.pageCount ?? null,
    todos: todos.data?.todos ?? null,
    latestNews: news.data?.digests[0] ?? null,
    has,
  };
}

function useHasAny(path: string, field: string): boolean {
  return Boolean(useAnswer<Record<string, unknown[]>>(path).data?.[field]?.length);
}

function useReloads(): void {
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const reload = () => {
      // Nearly all that there is to know comes into the dashboard.
      void reloadAnswers('/api/');
      // The date and "3h ago" have changed, even where no answer has.
      redraw();
    };
    const reloadWhenSeen = () => {
      if (document.visibilityState === 'visible') reload();
    };
    const timer = setInterval(createDashboardWatch(reload), WATCH_INTERVAL_MS);
    window.addEventListener('focus', reload);
    document.addEventListener('visibilitychange', reloadWhenSeen);
    return () => {
      clearInterval(timer);
      window.removeEventListener('focus', reload);
      document.removeEventListener('visibilitychange', reloadWhenSeen);
    };
  }, []);
}
