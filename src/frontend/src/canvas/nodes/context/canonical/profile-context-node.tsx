/*
 * Shows a profile on a canvas node with a short summary, details to open, and dialogs for editing
 * and for a check-in. The profile, its status and the open sections live in the node data, while
 * local state tells which dialog is open. A fresh profile gets into the node data through `load`
 * alone: the refresh button, an upload, a finished summary and both dialogs all lead to it.
 * Mounting does not call it, so the node first shows what its data already holds.
 */
import { useState } from 'react';
import { attempt, useAttempts } from '#lib/server/use-attempts.js';
import { loadStoredProfile } from '#lib/settings/stored-profile.js';
import { formatClock } from '#lib/words/format-times.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeShell } from '../../kit/node-shell.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { CheckInDialog } from '../check-in/check-in-dialog.js';
import { FULL_CHECK_IN_FIELDS } from '../check-in/full-check-in-fields.js';
import { loadCanonicalProfile } from './canonical-profile.js';
import { EditProfileDialog } from './edit-profile-dialog.js';
import type { ProfileContextData } from './profile-context-data.js';
import { ProfileContextHeader } from './profile-context-header.js';
import { ProfileRecord } from './profile-record.js';
import { summarizeProfile } from './summarize-profile.js';

/** The user's stored profile as it is, to look through and to change. */
export function ProfileContextNode({ id, data, selected }: CanvasNodeProps<ProfileContextData>) {
  const canvas = useCanvas();
  const refreshing = useAttempts();
  const [isCheckingIn, setIsCheckingIn] = useState(false);
  // Null while the dialog is closed. The dialog gets this copy and not `data.profile`, because a
  // save merges against it and an old base would make changes by others look like the user's own.
  const [editedProfile, setEditedProfile] = useState<JsonRecord | null>(null);
  const { profile, lastUpdated, loadTime, showDetails: isOpen = false } = data;

  // Failures are caught inside, so when a reload fails after a successful save, the node shows the
  // error and the dialog does not report a failed save.
  const load = () =>
    canvas.runTurn(async () => {
      // Taken inside the turn, so that `loadTime` covers the request and not what `runTurn` may do
      // before it. A start at 1000 and an end at 1180 show as '180ms' in the footer.
      const startedAt = Date.now();
      try {
        const profile = await loadCanonicalProfile();
        canvas.updateNodeData(id, { profile, status: 'loaded', loadTime: Date.now() - startedAt });
      } catch (error) {
        console.error('Failed to refresh profile context:', error);
        // The update leaves `profile` out, so the last one loaded stays on show beside the
        // message.
        canvas.updateNodeData(id, { status: 'error' });
      }
      // Set after either outcome, so the footer gives the time of the last try next to the
      // `loadTime` of the last success.
      canvas.updateNodeData(id, { lastUpdated: new Date().toISOString() });
    });

  /** Saving replaces the stored profile, of which the node may hold an old copy or none. */
  const edit = () =>
    attempt('Failed to load profile', async () => setEditedProfile(await loadStoredProfile()));

  // The check-in form takes its stored values from two records spread into one. Where both hold
  // the same name, `interaction_preferences` wins, as it is spread last.
  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.context} minWidth={300} minHeight={200}>
      <NodeColumn width="wide">
        <ProfileContextHeader
          data={data}
          isRefreshing={refreshing.isRunning()}
          onRefresh={() => refreshing.attempt('Refresh failed', load)}
          onChange={load}
          onEdit={edit}
          onCheckIn={() => setIsCheckingIn(true)}
          isOpen={isOpen}
          onToggle={() => canvas.updateNodeData(id, { showDetails: !isOpen })}
        />
        <NodeBody>
          <h4 className="text-ink-faint text-xs">Profile Summary</h4>
          <p className="line-clamp-6 break-words">{summarizeProfile(profile)}</p>
          {data.status === 'error' && (
            <p role="alert" className="mt-2 text-bad">
              Failed to load profile
            </p>
          )}
          <Foundation metadata={profile?.metadata} />
          {isOpen && profile && (
            <ProfileRecord
              profile={profile}
              openSections={data.expandedSections ?? {}}
              onChangeOpenSections={(expandedSections) => canvas.updateNodeData(id, { expandedSections })}
            />
          )}
        </NodeBody>
        {lastUpdated && (
          <footer className="shrink-0 border-line border-t px-3 py-1 text-ink-faint text-xs">
            Updated: {formatClock(lastUpdated)}
            {loadTime !== undefined && ` • ${loadTime}ms`}
          </footer>
        )}
      </NodeColumn>
      {editedProfile && (
        <EditProfileDialog profile={editedProfile} onClose={() => setEditedProfile(null)} onSaved={load} />
      )}
      {isCheckingIn && (
        <CheckInDialog
          fields={FULL_CHECK_IN_FIELDS}
          saveLabel="Save"
          stored={{ ...recordOf(profile?.dynamic_context), ...recordOf(profile?.interaction_preferences) }}
          onClose={() => setIsCheckingIn(false)}
          onSaved={load}
        />
      )}
    </NodeShell>
  );
}

/** Only exports tell on how much a profile rests. */
function Foundation({ metadata }: { metadata: unknown }) {
  // Metadata with 12 memories and a score of 0.876 reads '12 memories analyzed' and 'Confidence:
  // 88%'. A score that is absent or not a number counts as 0%.
  if (!metadata) return null;
  const { memories_analyzed = 0, confidence_score } = recordOf(metadata);
  return (
    <p className="mt-2 flex gap-4 text-ink-faint text-xs">
      <span>{String(memories_analyzed)} memories analyzed</span>
      <span>Confidence: {Math.round((Number(confidence_score) || 0) * 100)}%</span>
    </p>
  );
}
