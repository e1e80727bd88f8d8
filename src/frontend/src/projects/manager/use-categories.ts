import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import type { ProjectCategory } from '#shared/projects/projects.js';
import { loadAllProjects } from '../project-list.js';

const CATEGORIES_PATH = '/api/projects/categories';
const SUMMARY_CHECK_MS = 2000;

export function useCategories() {
  const { data, ...answer } = useAnswer<ProjectCategory[]>(CATEGORIES_PATH);
  const isSummarizing = data?.some(({ contextSummaryStatus }) => contextSummaryStatus === 'generating');
  // A second look at the same answer, which only asks while a model is at work.
  useAnswer(isSummarizing ? CATEGORIES_PATH : null, { everyMs: SUMMARY_CHECK_MS });
  return { ...answer, data };
}

/** After a change: for this screen, and for all others that list projects. */
export async function reloadProjects(): Promise<void> {
  await Promise.all([reloadAnswers(CATEGORIES_PATH), loadAllProjects()]);
}
