import { useEffect, useState } from 'react';
import type { ProjectEntry } from '../../../../../shared/projects.js';
import { getJson } from '../../../lib/api.js';
import type { ShowToast } from '../../../lib/toast.js';

/** The user's projects, read again whenever another one is opened. */
export function useProjectList(currentProjectId: string | null, showToast: ShowToast) {
  const [projects, setProjects] = useState<ProjectEntry[]>([]);
  const [isLoading, setIsLoading] = useState(true);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another open project is the reason to read again
  useEffect(() => {
    let isWanted = true;
    const show = (list: ProjectEntry[]) => {
      if (!isWanted) return;
      setProjects(list);
      setIsLoading(false);
    };
    setIsLoading(true);
    getJson<ProjectEntry[]>('/api/projects/list').then(show, (error) => {
      console.error('[TopBar] Failed to fetch project list', error);
      if (isWanted) showToast('Error fetching project list.', 3000);
      show([]);
    });
    return () => {
      isWanted = false;
    };
  }, [currentProjectId, showToast]);

  return { projects, isLoading };
}
