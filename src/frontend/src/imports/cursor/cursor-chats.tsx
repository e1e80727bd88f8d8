/*
 * Lists the Cursor workspaces with a checkbox each, starts an import of the chosen ones and offers
 * the switch for the night. The workspaces come from one answer, while the choice, the running
 * state and the last result come from the status, which is asked for every second. The ticks
 * therefore show what the status holds, and a click only sends a change. When the status reports a
 * new end time, the list is loaded again.
 */
import { useEffect } from 'react';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { countOf } from '#lib/words/count-of.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { CursorStatus, CursorWorkspaces } from '#shared/imports/cursor-database.js';
import { NightlySwitch } from '../nightly-switch.js';
import { OutcomeNotice } from '../outcome-notice.js';
import {
  CHATS_STATUS_PATH,
  chosenWorkspaces,
  describeChatsImport,
  importChats,
} from './cursor-chat-imports.js';

const WORKSPACES_PATH = '/api/cursor/workspaces';
const LOOK_AGAIN_MS = 1000;

/** The chats that the Cursor editor keeps on this computer, by the folders in which the user works. */
export function CursorChats() {
  const { data: status } = useAnswer<CursorStatus>(CHATS_STATUS_PATH, { everyMs: LOOK_AGAIN_MS });
  const { data, error, reload } = useAnswer<CursorWorkspaces>(WORKSPACES_PATH);
  const finishedAt = status?.finishedAt;
  // The end time is a plain value, so a fresh status with the same time does not trigger another
  // reload.
  useEffect(() => {
    if (finishedAt) void reloadAnswers(WORKSPACES_PATH);
  }, [finishedAt]);

  // Listing can fail in two ways: the request itself fails, or it is answered with ok set to false
  // and an error of its own. This is checked before the loading state, since after a failed
  // request there may be no data and the screen would seem to load forever.
  const problem = error ?? (data?.ok === false ? data.error : null);
  if (problem)
    return <ErrorState title="Your chats could not be listed" message={problem} onRetry={reload} />;
  // Both answers are needed from here on: the list for the rows, the status for the ticks and for
  // the wording when the list is empty.
  if (!data || !status) return <LoadingState label="Looking for chats on this computer…" />;
  const { workspaces } = data;
  if (workspaces.length === 0) {
    return (
      <EmptyState
        title={status.cursorInstalled ? 'No chats in Cursor yet' : 'Cursor was not found on this computer'}
        hint="Once you have chatted in the Cursor editor here, its workspaces are listed and can be imported."
      />
    );
  }

  const allowed = status.cursorImportAllowedWorkspaces;
  // Counts only allowed workspaces that are still listed. If “a” and “x” are allowed and “a”, “b”
  // and “c” are listed, chosen holds “a” alone, and the box for all is shown as partly ticked. If
  // only “x” were allowed, the import button would be disabled.
  const chosen = workspaces.filter(({ id }) => allowed.includes(id));
  // Decides what a click on “All workspaces” does: when all are chosen it clears the choice,
  // otherwise, also when some are, it chooses every listed one. An empty list has returned above,
  // so 0 of 0 never counts as all.
  const isAll = chosen.length === workspaces.length;
  // Before a first result there is nothing to describe, and no notice is drawn.
  const outcome = status.lastResult && describeChatsImport(status.lastResult);
  return (
    <div className="flex flex-col gap-6">
      {outcome && <OutcomeNotice outcome={outcome} />}
      <Card
        title="Workspaces"
        description="Only what you choose is imported, now and at night."
        actions={
          <Button
            look="primary"
            disabled={status.running || chosen.length === 0}
            onClick={() => importChats()}
          >
            Import chats
          </Button>
        }
      >
        <div className="flex flex-col gap-3">
          {workspaces.length > 1 && (
            <Checkbox
              label="All workspaces"
              isChecked={isAll}
              isPartly={chosen.length > 0 && !isAll}
              onChange={() => chosenWorkspaces.set(isAll ? [] : workspaces.map(({ id }) => id))}
            />
          )}
          {workspaces.map(({ id, name, folderPath, composerCount, messageCount, lastActivity }) => (
            <div key={id} className="flex items-start justify-between gap-4">
              <Checkbox
                label={name}
                hint={joinFacts(
                  folderPath,
                  composerCount > 0 ? countOf(composerCount, 'chat') : countOf(messageCount, 'message'),
                )}
                isChecked={allowed.includes(id)}
                onChange={(isChosen) => chosenWorkspaces.toggle(id, isChosen)}
              />
              {lastActivity && (
                <span className="shrink-0 text-ink-faint text-xs">
                  <RelativeTime time={lastActivity} />
                </span>
              )}
            </div>
          ))}
        </div>
      </Card>
      <Card label="At night">
        <NightlySwitch
          label="Import new chats at night"
          hint="Of the workspaces that are chosen above."
          activeProfile={status.activeProfile}
          profiles={status.cursorAutoImportAllowedProfiles}
          savePath="/api/cursor/auto-import-profiles"
          statusPath={CHATS_STATUS_PATH}
        />
      </Card>
    </div>
  );
}
