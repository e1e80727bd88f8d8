import { useMemo } from 'react';
import { answers, knownAnswer, loadAnswer, setAnswer, useAnswer } from '#lib/server/use-answer.js';
import type { ProjectGlances } from '#shared/graph/graph-glance.js';
import type { ProjectEntry } from '#shared/projects/projects.js';

const PATH = '/api/projects/list?includeArchived=true';

// Projects are also looked up while nobody shows the list.
answers.setQueryDefaults([PATH], { gcTime: Number.POSITIVE_INFINITY });

/** Every project, the archived ones too. */
export function useAllProjects() {
  return useAnswer<ProjectEntry[]>(PATH);
}

export function useProjects() {
  const { data, ...answer } = useAllProjects();
  return { ...answer, data: useMemo(() => data && withoutArchived(data), [data]) };
}

/** What was said last in each project, for lists; none while it is not known. */
export function useProjectGlances(): ProjectGlances {
  return useAnswer<ProjectGlances>('/api/projects/glances').data ?? {};
}

/** The newest list, for all who show it; rejects when it cannot be read. */
export function loadAllProjects(): Promise<ProjectEntry[]> {
  return loadAnswer<ProjectEntry[]>(PATH);
}

export async function loadProjects(): Promise<ProjectEntry[]> {
  return withoutArchived(await loadAllProjects());
}

/** The archived ones too. */
export function knownProjects(): ProjectEntry[] {
  return knownAnswer<ProjectEntry[]>(PATH) ?? [];
}

export function setProjects(change: (list: ProjectEntry[]) => ProjectEntry[]): void {
  setAnswer<ProjectEntry[]>(PATH, (list) => list && change(list));
}

export function withoutArchived(projects: ProjectEntry[]): ProjectEntry[] {
  return projects.filter(({ archived }) => !archived);
}
