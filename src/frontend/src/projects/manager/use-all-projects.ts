import type { ProjectCategory, ProjectEntry } from '../../../../shared/projects.js';
import { reloadAnswers, useAnswer } from '../../lib/use-answer.js';
import { loadProjects } from '../project-list.js';

const ALL_PATH = '/api/projects/list?includeArchived=true';
const CATEGORIES_PATH = '/api/projects/categories';
const SUMMARY_CHECK_MS = 2000;

/** Every project, the archived ones too. */
export function useAllProjects() {
  return useAnswer<ProjectEntry[]>(ALL_PATH);
}

export function useCategories() {
  const { data, ...answer } = useAnswer<ProjectCategory[]>(CATEGORIES_PATH);
  const isSummarizing = data?.some(({ contextSummaryStatus }) => contextSummaryStatus === 'generating');
  // A second look at the same answer, which only asks while a model is at work.
  useAnswer(isSummarizing ? CATEGORIES_PATH : null, { everyMs: SUMMARY_CHECK_MS });
  return { ...answer, data };
}

/** After a change: for this screen, and for all others that list projects. */
export async function reloadProjects(): Promise<void> {
  await Promise.all([reloadAnswers(ALL_PATH, CATEGORIES_PATH), loadProjects()]);
}
