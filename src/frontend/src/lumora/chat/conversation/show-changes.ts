import { reloadAnswers } from '#lib/server/use-answer.js';
import { ownValue } from '#shared/values/unknown-values.js';

const INTERESTS = '/api/interests';
const SCHEDULED_TASKS = '/api/scheduled-tasks';
const IDENTITY = '/api/lumora/';

/** What each tool may change, by the addresses from which screens read it. */
const CHANGED_ANSWERS: Record<string, string> = {
  add_interest: INTERESTS,
  update_interest: INTERESTS,
  archive_interest: INTERESTS,
  update_news_directive: '/api/news/',
  run_news_scan: '/api/news/',
  update_twitter_directive: '/api/twitter-trends/',
  run_twitter_scan: '/api/twitter-trends/',
  create_scheduled_task: SCHEDULED_TASKS,
  update_scheduled_task: SCHEDULED_TASKS,
  delete_scheduled_task: SCHEDULED_TASKS,
  log_decision: '/api/decisions/',
  update_project: '/api/projects/',
  'write-self-note': IDENTITY,
  'lumora-keystone-propose': IDENTITY,
};

/** The screen behind the panel shows what a tool of the assistant has changed. Editors and the canvas are told by events. */
export function showChanges(toolName: string): void {
  const path = ownValue(CHANGED_ANSWERS, toolName);
  if (path) void reloadAnswers(path);
}
