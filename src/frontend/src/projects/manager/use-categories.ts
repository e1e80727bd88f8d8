import { sendJson } from '#lib/server/api.js';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import type { ProjectCategory } from '#shared/projects/projects.js';
import { loadAllProjects } from '../project-list.js';

export const CATEGORIES_PATH = '/api/projects/categories';
export const SUMMARY_CHECK_MS = 2000;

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

export async function regenerateSummary(id: string): Promise<void> {
  await sendJson('POST', `${CATEGORIES_PATH}/${encodeURIComponent(id)}/regenerate-summary`);
  await reloadProjects();
}
