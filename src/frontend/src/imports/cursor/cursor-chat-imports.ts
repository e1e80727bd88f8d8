/*
 * Starts an import of chats from the Cursor editor, keeps the choice of workspaces and turns a
 * result into an outcome for display. Starting ends with a reload of the status and the jobs; the
 * result itself is described later, from the status that the screen reads.
 */
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { createAttempts } from '#lib/server/use-attempts.js';
import { countOf } from '#lib/words/count-of.js';
import type { CursorImportResult, CursorStatus } from '#shared/imports/cursor-database.js';
import { describeLeftOut, type Outcome } from '../outcome.js';
import { createStoredChoice } from '../stored-choice.js';

export const CHATS_STATUS_PATH = '/api/cursor/status';

export const chosenWorkspaces = createStoredChoice<CursorStatus>({
  statusPath: CHATS_STATUS_PATH,
  readChosen: ({ cursorImportAllowedWorkspaces }) => cursorImportAllowedWorkspaces,
  savePath: '/api/cursor/workspaces/allowlist',
});

const starts = createAttempts();

export async function importChats(): Promise<void> {
  await starts.attempt('The import was not started', () => sendJson('POST', '/api/cursor/sync-now'));
  await reloadAnswers(CHATS_STATUS_PATH, '/api/jobs');
}

export function describeChatsImport(result: CursorImportResult): Outcome {
  const failed = { headline: 'Nothing was imported', details: [], hasFailed: true };
  // A result comes in three shapes: a failure with an error, a success without a list of errors,
  // which only has a message, and a full account. The first two become a failed outcome with that
  // text as its one problem.
  if (!result.ok) return { ...failed, problems: [result.error] };
  if (!('errors' in result)) return { ...failed, problems: [result.message] };
  const { imported, threadsTouched, legacyWorkspaces, errors, errorCount, cancelled } = result;
  const place = threadsTouched > 0 ? ` from ${countOf(threadsTouched, 'chat')}` : '';
  const half = legacyWorkspaces.map(({ name }) => name).join(', ');
  // The list of errors may be shorter than their number: with errorCount 12 and 10 errors listed,
  // a last line says “2 more”.
  const unnamed = errorCount - errors.length;
  // Errors alone do not make a failure. If 5 messages were imported and 2 errors occurred, the
  // headline tells of the 5 and the errors stand among the problems.
  const hasFailed = imported === 0 && errorCount > 0;
  const nothing = hasFailed ? 'Nothing was imported' : 'Nothing new';
  return {
    headline: imported > 0 ? `${countOf(imported, 'new message')}${place}` : nothing,
    details: [
      cancelled && 'Stopped. What was read until then stays; the next import goes on from there.',
      half && `Of ${half}, the editor keeps little more than your own questions.`,
      ...describeLeftOut(result.leftOut),
    ].filter((line) => typeof line === 'string' && line !== '') as string[],
    problems: [
      ...errors.map(({ name, error }) => `${name}: ${error}`),
      ...(unnamed > 0 ? [`${unnamed.toLocaleString()} more`] : []),
    ],
    hasFailed,
  };
}
