/*
 * Gathers what the home screen needs from many server answers into one object. It waits for the
 * main answers on the first load and returns null until then, while the yes-or-no facts in `has`
 * fill in by themselves. A separate hook asks for the answers again on focus, on return to a
 * visible page and when the watch calls for it, and also forces a redraw.
 */
import { useEffect, useReducer } from 'react';
import { reloadAnswers, useAnswer, useFirstLoad } from '#lib/server/use-answer.js';
import { useSettings } from '#lib/settings/settings.js';
import type { ServerListAnswer } from '#shared/agents/mcp-servers.js';
import type { CustomNodeList } from '#shared/graph/custom-nodes.js';
import type { IngestedDocumentsList } from '#shared/imports/ingested-documents.js';
import type { OverlayConversationsAnswer } from '#shared/lumora/lumora-chat.js';
import type { KeystoneList } from '#shared/memory/keystones.js';
import type { MemoryStats } from '#shared/memory/memory-stats.js';
import type { LocalModelList } from '#shared/models/local-models.js';
import type { NewsDigestList } from '#shared/news/news.js';
import type { NotebookTree } from '#shared/notebook/notebook.js';
import type { TaskList } from '#shared/plans/scheduled-tasks.js';
import type { ActiveProfile, UserIdentity } from '#shared/profile/user-profile.js';
import type { PieceList } from '#shared/writing/writing-requests.js';
import { useProjects } from '../projects/project-list.js';
import type { Dashboard } from './dashboard.js';
import { createDashboardWatch } from './dashboard-watch.js';

const WATCH_INTERVAL_MS = 60_000;

/** Null until the first load has ended. Loads again when the user comes back to the window and when there is news. */
export function useDashboard(): Dashboard | null {
  const user = useAnswer<UserIdentity>('/api/user-profile');
  const settings = useSettings();
  const memory = useAnswer<MemoryStats>('/api/memory-info');
  const projects = useProjects();
  const keystones = useAnswer<KeystoneList>('/api/keystone2/list?scope=global');
  // The notebook knows profiles by their id, not by the name that the user sees.
  const profile = useAnswer<ActiveProfile>('/api/active-profile');
  // The path needs the profile's id, so as long as the profile has no data, that empty value is
  // passed in place of a path.
  const notebook = useAnswer<NotebookTree>(
    profile.data && `/api/notebook/tree?profileId=${encodeURIComponent(profile.data.id)}`,
  );
  const news = useAnswer<NewsDigestList>('/api/news/digests');
  // Each entry calls a hook, so the set and order of the entries must stay the same on every
  // render.
  const has = {
    localModels: useHasAny<LocalModelList>('/api/local-models/list', ({ models }) => models),
    documents: useHasAny<IngestedDocumentsList>('/api/list-ingested-documents', ({ documents }) => documents),
    mcpServers: useHasAny<ServerListAnswer>('/api/mcp-server-list-user', ({ servers }) => servers),
    customNodes: useHasAny<CustomNodeList>('/api/custom-nodes/list', ({ nodes }) => nodes),
    contentPieces: useHasAny<PieceList>('/api/content/pieces', ({ pieces }) => pieces),
    scheduledTasks: useHasAny<TaskList>('/api/scheduled-tasks', ({ tasks }) => tasks),
    lumoraChats: useHasAny<OverlayConversationsAnswer>(
      '/api/lumora-global/conversations',
      ({ conversations }) => conversations,
    ),
  };
  // Has to run before the early return below, as React expects the same hooks on each render.
  useReloads();

  // The lists behind `has` are not waited for. Until such an answer is there its entry is false,
  // so false can also mean "not known yet".
  const answers = [user, settings, memory, projects, keystones, profile, notebook, news];
  if (useFirstLoad(answers.some(({ isLoading }) => isLoading))) return null;
  return {
    userName: user.data?.name || null,
    apiKeys: settings.data?.apiKeys ?? null,
    memory: memory.data,
    projects: projects.data,
    keystones: keystones.data,
    notebookPageCount: notebook.data?.pageCount ?? null,
    latestNews: news.data?.digests[0] ?? null,
    has,
  };
}

/**
 * A missing answer and an empty list both give false.
 */
function useHasAny<Answer>(path: string, listOf: (answer: Answer) => unknown[]): boolean {
  const { data } = useAnswer<Answer>(path);
  return data !== null && listOf(data).length > 0;
}

function useReloads(): void {
  // The count itself is not read. Since it changes on each call, React draws the component again
  // even if no answer has changed.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const reload = () => {
      // Nearly all that there is to know comes into the dashboard.
      void reloadAnswers('/api/');
      // The date and "3h ago" have changed, even where no answer has.
      redraw();
    };
    // The event comes when the page is hidden, too; then nothing is loaded.
    const reloadWhenSeen = () => {
      if (document.visibilityState === 'visible') reload();
    };
    // The watch is created once per mount, and the function it returns is what runs every 60
    // seconds. Whether a tick reloads is up to the watch.
    const timer = setInterval(createDashboardWatch(reload), WATCH_INTERVAL_MS);
    window.addEventListener('focus', reload);
    document.addEventListener('visibilitychange', reloadWhenSeen);
    // Listeners are removed by identity, which is why both handlers are kept as constants instead
    // of being written in place.
    return () => {
      clearInterval(timer);
      window.removeEventListener('focus', reload);
      document.removeEventListener('visibilitychange', reloadWhenSeen);
    };
  }, []);
}
