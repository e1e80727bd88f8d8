/*
 * Shows the sessions found on this computer with a picker, the outcome of the last import and the
 * choice for the night. Two answers feed it: the status, asked for again and again, and the list
 * of sessions, which is loaded again only when an import has ended. The picker and the nightly
 * card are handed what was read here and start their work through the functions next door, whose
 * effect comes back by way of the status.
 */
import { SquareTerminal } from 'lucide-react';
import { useEffect } from 'react';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import type { ClaudeCodeSessions, ClaudeCodeStatus } from '#shared/imports/claude-code-import.js';
import { OutcomeNotice } from '../outcome-notice.js';
import { describeSessionImport, PROJECTS_PATH, SESSIONS_PATH, STATUS_PATH } from './claude-code-imports.js';
import { NightlySessions } from './nightly-sessions.js';
import { SessionPicker } from './session-picker.js';

const LOOK_AGAIN_MS = 1500;

/** The sessions of Claude Code that lie on this computer: some to import now, others by themselves at night. */
export function ClaudeCodeImport() {
  const { data: status } = useAnswer<ClaudeCodeStatus>(STATUS_PATH, { everyMs: LOOK_AGAIN_MS });
  const { data, error, reload } = useAnswer<ClaudeCodeSessions>(SESSIONS_PATH);
  const finishedAt = status?.finishedAt;
  // Depends on the end time alone, so repeated looks that bring the same time reload nothing. It
  // also runs for the first status that carries an end time, not just for an import that ends
  // while the screen is open.
  useEffect(() => {
    if (finishedAt) void reloadAnswers(SESSIONS_PATH, PROJECTS_PATH);
  }, [finishedAt]);

  // An error takes the place of the list only while there is no list to show.
  if (!data) {
    return error ? (
      <ErrorState title="Your sessions could not be listed" message={error} onRetry={reload} />
    ) : (
      <LoadingState label="Looking for sessions on this computer…" />
    );
  }
  if (data.count === 0) {
    return (
      <EmptyState
        icon={<SquareTerminal />}
        title="No sessions of Claude Code yet"
        hint="Once you have worked with Claude Code on this computer, what was said can be brought in here."
      />
    );
  }
  const outcome = status && describeSessionImport(status);
  // Joined, these ids are the key of the picker: when “a” of “a,b” has been imported, the key
  // turns from “a,b” to “b” and React mounts a new picker, which resets its project filter as well
  // as its ticks.
  const newIds = data.sessions
    .filter((session) => !session.alreadyImported)
    .map(({ sessionId }) => sessionId);
  return (
    <div className="flex flex-col gap-6">
      {outcome && (
        <OutcomeNotice
          outcome={outcome}
          action={
            <Button size="small" onClick={() => openView('converters', 'Claude Code')}>
              Read them
            </Button>
          }
        />
      )}
      {/* After an import, the choice begins anew with what is left. */}
      <SessionPicker
        key={newIds.join()}
        sessions={data.sessions}
        newIds={newIds}
        isRunning={status?.running ?? false}
      />
      {status && <NightlySessions status={status} />}
    </div>
  );
}
