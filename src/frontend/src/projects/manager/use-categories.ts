import { useEffect } from 'react';
import { sendJson } from '#lib/server/api.js';
import { loadAnswer, reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { wait } from '#lib/work/wait.js';
import type { ProjectCategory } from '#shared/projects/projects.js';
import { loadAllProjects } from '../project-list.js';

const CATEGORIES_PATH = '/api/projects/categories';
const SUMMARY_CHECK_MS = 2000;

export function useCategories() {
  const answer = useAnswer<ProjectCategory[]>(CATEGORIES_PATH);
  const isSummarizing = answer.data?.some(isBeingSummedUp) ?? false;
  useEffect(() => {
    if (isSummarizing) void waitForSummaries();
  }, [isSummarizing]);
  return answer;
}

const isBeingSummedUp = ({ contextSummaryStatus }: ProjectCategory) => contextSummaryStatus === 'generating';

let waiting: Promise<ProjectCategory[]> | null = null;

/** The categories once no model is at work on their notes. However many wait for it, one of them asks, for all who show them. */
export function waitForSummaries(): Promise<ProjectCategory[]> {
  waiting ??= askForSummaries().finally(() => {
    waiting = null;
  });
  return waiting;
}

async function askForSummaries(): Promise<ProjectCategory[]> {
  for (;;) {
    await wait(SUMMARY_CHECK_MS);
    // Without an answer nobody knows yet how it ended.
    const categories = await loadAnswer<ProjectCategory[]>(CATEGORIES_PATH).catch(() => null);
    if (categories && !categories.some(isBeingSummedUp)) return categories;
  }
}

/** After a change: for this screen, and for all others that list projects. */
export async function reloadProjects(): Promise<void> {
  await Promise.all([reloadAnswers(CATEGORIES_PATH), loadAllProjects()]);
}

export async function regenerateSummary(id: string): Promise<void> {
  await sendJson('POST', `${CATEGORIES_PATH}/${encodeURIComponent(id)}/regenerate-summary`);
  await reloadProjects();
}
