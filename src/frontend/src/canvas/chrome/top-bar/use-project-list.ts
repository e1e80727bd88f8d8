/*
 * Joins the fetched projects with the id of the open one for a picker, and reports a failed fetch.
 */
import { useEffect } from 'react';
import { showToast } from '#lib/window/toast.js';
import { useCurrentProject } from '../../../projects/current-project.js';
import { useAllProjects } from '../../../projects/project-list.js';

/** All projects but the archived ones, and the open one in any case. */
export function useProjectList() {
  const { data, error, isLoading } = useAllProjects();
  const currentId = useCurrentProject(({ currentProjectId }) => currentProjectId);
  // Depends on the error alone, so one failure gives one toast, however often the component draws
  // while it lasts.
  useEffect(() => {
    if (!error) return;
    console.error('[TopBar] Failed to fetch project list', error);
    showToast('Error fetching project list.', 3000, 'error');
  }, [error]);
  return { projects: (data ?? []).filter(({ id, archived }) => !archived || id === currentId), isLoading };
}
