/*
 * Starts imports of sessions and puts their state into words. Both ways to start, by chosen ids or
 * as the night would, run through one helper that afterwards reloads the status and the jobs. What
 * came of an import is not taken from the answer to its start but described from the status. The
 * paths are shared with the components, so that what they display and what is reloaded here are
 * the same answers.
 */
import { getJson, sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { createAttempts } from '#lib/server/use-attempts.js';
import { showToast } from '#lib/window/toast.js';
import { countOf } from '#lib/words/count-of.js';
import type { AutoImportDecision, ClaudeCodeStatus } from '#shared/imports/claude-code-import.js';
import { describeLeftOut, type Outcome } from '../outcome.js';
import { createStoredChoice } from '../stored-choice.js';

export const STATUS_PATH = '/api/claude-code/status';
export const SESSIONS_PATH = '/api/claude-code/discover';
export const PROJECTS_PATH = '/api/claude-code/projects';

const starts = createAttempts();

export async function importSessions(sessionIds: string[]): Promise<void> {
  await begin(() => sendJson('POST', '/api/claude-code/import', { sessionIds }));
}

/** What the night would do, at once. */
export async function syncNow(): Promise<void> {
  // The answer names an action. One that has an entry in WHY_NOTHING is explained in a toast; any
  // other finds undefined there and passes silently.
  await begin(async () => {
    const { action } = await getJson<AutoImportDecision>('/api/claude-code/auto-import-check?force=true');
    const why = WHY_NOTHING[action];
    if (why) showToast(why, 5000);
  });
}

const WHY_NOTHING: Record<string, string> = {
  disabled: 'Imports at night are turned off in the settings.',
  skipped: 'An import is under way already.',
  'no-allowed-projects': 'Choose a project first.',
  none_eligible: 'Nothing new: longer sessions of these projects are all here.',
};

/** Those that are imported at night. */
export const chosenProjects = createStoredChoice<ClaudeCodeStatus>({
  statusPath: STATUS_PATH,
  readChosen: ({ ccImportAllowedProjects }) => ccImportAllowedProjects,
  savePath: `${PROJECTS_PATH}/allowlist`,
});

/**
 * The reload comes after the attempt, so the screen learns of a new import without waiting for its
 * next regular look.
 */
async function begin(work: () => Promise<unknown>): Promise<void> {
  await starts.attempt('The import was not started', work);
  await reloadAnswers(STATUS_PATH, '/api/jobs');
}

/** Null while nothing has ended since Kestrelbay was started. */
export function describeSessionImport({
  finishedAt,
  completed,
  unchanged,
  total,
  errors,
  leftOut,
}: ClaudeCodeStatus): Outcome | null {
  if (!finishedAt) return null;
  // An error without a session id belongs to no session and marks the import as stopped. Since
  // completed includes failed and unchanged sessions, both are subtracted: with total 10,
  // completed 6, unchanged 2 and two errors, one of them without an id, there is 1 failure, 3
  // sessions count as imported and 4 are left for later.
  const failures = errors.filter(({ sessionId }) => sessionId !== null);
  const isStopped = failures.length < errors.length;
  const imported = completed - failures.length - unchanged;
  const nothing = unchanged > 0 && failures.length === 0 ? 'Nothing new' : 'Nothing was imported';
  // It counts as failed only if a session failed and none was imported or found unchanged. A stop
  // alone is told in the details.
  return {
    headline: imported > 0 ? `${countOf(imported, 'session')} imported` : nothing,
    details: [
      imported > 0 && unchanged > 0 && `Of ${countOf(unchanged, 'session')}, there was nothing new.`,
      isStopped && `Stopped. ${countOf(total - completed, 'session')} can be imported later.`,
      imported > 1 && 'Those of the same project stand one below the other, as one conversation.',
      ...describeLeftOut(leftOut),
    ].filter((line) => line !== false),
    problems: failures.map(({ sessionId, error }) => `${sessionId}: ${error}`),
    hasFailed: imported + unchanged === 0 && failures.length > 0,
  };
}

/** The assistant names a project by its whole path, of which the beginning is the same for all. */
export function nameProject(projectDir: string): string {
  // “-home-rosa-boat-log” becomes “boat-log”, and so does “C--Users-rosa-boat-log”. A path outside
  // the home folders loses just its leading hyphens: “-srv-app” becomes “srv-app”. If nothing
  // remains, the whole path is shown.
  return projectDir.replace(/^(-home|-Users|[A-Z]--Users)-[^-]+-+/, '').replace(/^-+/, '') || projectDir;
}
