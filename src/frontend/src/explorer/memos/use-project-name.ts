import { useAllProjects } from '../../projects/project-list.js';

/** Tells what the project is called whose id a memo bears. */
export function useProjectName(): (project: string) => string {
  const { data: projects } = useAllProjects();
  return (project) => {
    if (!project.startsWith('proj_')) return project;
    if (!projects) return '';
    return projects.find(({ id }) => id === project)?.name ?? 'Deleted project';
  };
}
