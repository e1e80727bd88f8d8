import { useCallback, useRef, useState } from 'react';
import type { ProjectEntry } from '../../../shared/projects.js';
import { errorMessage } from '../../../shared/records.js';
import { ApiError, getJson, sendJson } from '../lib/api.js';
import { readStored, STORAGE_KEYS, store } from '../lib/storage.js';
import type { ShowToast } from '../lib/toast.js';
import { findLastUsed } from './last-used.js';

type Options = {
  showToast: ShowToast;
  /** Called once a new project is the current one. */
  onCreated: () => void;
  /** Deletes a project so that its graph does not come back, be it under a later project of the same name. */
  deleteWithGraph: (project: ProjectEntry, deleteProject: () => Promise<void>) => Promise<void>;
};

/** The project list and which project and graph the Flows view shows. */
export function useProjects({ showToast, onCreated, deleteWithGraph }: Options) {
  /** Null until the first load has ended. */
  const [projects, setProjects] = useState<ProjectEntry[] | null>(null);
  const [loadError, setLoadError] = useState<string | null>(null);
  const [currentProjectId, setCurrentProjectId] = useState<string | null>(null);
  const [currentGraphId, setCurrentGraphId] = useState<string | null>(null);
  const [isLoading, setIsLoading] = useState(true);
  // Commands from outside arrive between renders and must see the newest list.
  const latestProjects = useRef<ProjectEntry[]>([]);

  const applyProjects = useCallback((list: ProjectEntry[], error: string | null = null) => {
    latestProjects.current = list;
    setProjects(list);
    setLoadError(error);
  }, []);

  const show = useCallback((project: ProjectEntry | undefined, graphId = project?.primaryGraphId) => {
    if (project) console.log('[App] Setting active project:', project.id);
    else console.log('[App] No active project found, clearing state');
    setCurrentProjectId(project?.id ?? null);
    setCurrentGraphId(graphId ?? null);
    if (project) store(STORAGE_KEYS.lastProjectId, project.id);
  }, []);

  /** Reloads the list and shows the preferred project, else the last selected, else the last used one. */
  const fetchAndSetProjects = useCallback(
    async (preferredId?: string) => {
      setIsLoading(true);
      try {
        const list = await fetchProjects();
        applyProjects(list);
        const wantedId = preferredId ?? readStored(STORAGE_KEYS.lastProjectId);
        let project = list.find(({ id }) => id === wantedId);
        if (!project && list.length > 0) {
          project = findLastUsed(list);
          console.log('[App] Using most-recently-opened project as default:', project?.id);
        }
        show(project);
        if (project) await open(project.id);
      } catch (error) {
        console.error('[App] Error in fetchAndSetProjects:', error);
        showToast(`Error loading project list: ${errorMessage(error)}`, 5000);
        applyProjects([], errorMessage(error));
        show(undefined);
      }
      setIsLoading(false);
    },
    [applyProjects, show, showToast],
  );

  const selectProject = useCallback(
    async (projectId: string) => {
      const project = latestProjects.current.find(({ id }) => id === projectId);
      if (!project) {
        showToast('Loading imported project…', 2500);
        await fetchAndSetProjects(projectId);
        return;
      }
      setIsLoading(true);
      show(project);
      await open(projectId);
      const lastOpenedAt = new Date().toISOString();
      applyProjects(
        latestProjects.current.map((entry) => (entry.id === projectId ? { ...entry, lastOpenedAt } : entry)),
      );
      setIsLoading(false);
    },
    [applyProjects, fetchAndSetProjects, show, showToast],
  );

  /** Shows a project's graph at once, without the loading screen; false when there is no such project. */
  const openProjectGraph = useCallback(
    async (projectId: string, graphId?: string): Promise<boolean> => {
      let project = latestProjects.current.find(({ id }) => id === projectId);
      if (!project) {
        const list = await fetchProjects().catch(() => []);
        project = list.find(({ id }) => id === projectId);
        if (!project) return false;
        applyProjects(list);
      }
      show(project, graphId || undefined);
      return true;
    },
    [applyProjects, show],
  );

  const createProject = useCallback(
    async (name: string, categoryId?: string) => {
      const projectName = name.trim();
      if (!projectName) {
        showToast('Project name cannot be empty.');
        return;
      }
      setIsLoading(true);
      try {
        const project = await sendJson<ProjectEntry>('POST', '/api/projects/create', {
          projectName,
          ...(categoryId ? { categoryId } : {}),
        });
        showToast(`Project '${project.name}' created successfully!`);
        await fetchAndSetProjects(project.id);
        onCreated();
      } catch (error) {
        console.error('[App] Error creating new project:', error);
        showToast(`Error creating project: ${errorMessage(error)}`, 5000);
      }
      setIsLoading(false);
    },
    [fetchAndSetProjects, onCreated, showToast],
  );

  const deleteProject = useCallback(
    async (projectId: string | null) => {
      if (!projectId) {
        showToast('No project selected.');
        return;
      }
      console.log(`[App] Attempting to delete project: ${projectId}`);
      const project = latestProjects.current.find(({ id }) => id === projectId);
      const sendDeletion = () => sendJson<void>('DELETE', `/api/projects/${encodeURIComponent(projectId)}`);
      try {
        await (project ? deleteWithGraph(project, sendDeletion) : sendDeletion());
      } catch (error) {
        console.error(`[App] Error deleting project ${projectId}:`, error);
        showToast(`Error deleting project: ${errorMessage(error)}`, 5000);
        return;
      }
      showToast('Project deleted successfully.');
      await fetchAndSetProjects();
    },
    [fetchAndSetProjects, deleteWithGraph, showToast],
  );

  const refreshProjects = useCallback(async () => {
    try {
      applyProjects(await fetchProjects());
    } catch {
      // The list on screen is still the best there is.
    }
  }, [applyProjects]);

  return {
    projects: projects ?? [],
    /** Whether the projects are known, or known to be out of reach. */
    isReady: projects !== null,
    loadError,
    currentProjectId,
    currentGraphId,
    isLoading,
    setIsLoading,
    fetchAndSetProjects,
    selectProject,
    openProjectGraph,
    createProject,
    deleteProject,
    refreshProjects,
  };
}

async function fetchProjects(): Promise<ProjectEntry[]> {
  return getJson<ProjectEntry[]>('/api/projects/list');
}

/** Makes sure that the project's folder exists and notes the time of use; neither may hold the user up. */
async function open(projectId: string): Promise<void> {
  console.log(`[App] Ensuring project workspace exists for project: ${projectId}`);
  try {
    const result = await sendJson('POST', '/api/project-workspace/ensure', { projectId });
    console.log('[App] Project workspace ensure result:', result);
  } catch (error) {
    const isRefused = error instanceof ApiError;
    console.error(
      isRefused ? 'Error ensuring project workspace:' : 'Failed to call /api/project-workspace/ensure:',
      error,
    );
  }
  void sendJson('POST', `/api/projects/${encodeURIComponent(projectId)}/touch`).catch(() => {});
}
