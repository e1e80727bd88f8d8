import { useEffect } from 'react';
import { showToast } from '../../../lib/toast.js';
import { useProjects } from '../../../projects/project-list.js';

export function useProjectList() {
  const { data, error, isLoading } = useProjects();
  useEffect(() => {
    if (!error) return;
    console.error('[TopBar] Failed to fetch project list', error);
    showToast('Error fetching project list.', 3000);
  }, [error]);
  return { projects: data ?? [], isLoading };
}
