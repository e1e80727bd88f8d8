import type { ProjectEntry } from '../../../shared/projects.js';
import { answers, knownAnswer, loadAnswer, setAnswer, useAnswer } from '../lib/use-answer.js';

const PATH = '/api/projects/list';

// Projects are also looked up while nobody shows the list.
answers.setQueryDefaults([PATH], { gcTime: Number.POSITIVE_INFINITY });

/** All projects but the archived ones. */
export function useProjects() {
  return useAnswer<ProjectEntry[]>(PATH);
}

/** The newest list, for all who show it; rejects when it cannot be read. */
export function loadProjects(): Promise<ProjectEntry[]> {
  return loadAnswer<ProjectEntry[]>(PATH);
}

export function knownProjects(): ProjectEntry[] {
  return knownAnswer<ProjectEntry[]>(PATH) ?? [];
}

export function setProjects(change: (list: ProjectEntry[]) => ProjectEntry[]): void {
  setAnswer<ProjectEntry[]>(PATH, (list) => list && change(list));
}
