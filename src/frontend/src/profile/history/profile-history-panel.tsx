/*
 * Lists the archived versions of the profile, each with a line on what was changed after it, and
 * lets the user open or restore one. The contents are loaded next to the list and share its
 * positions, so a row, its difference and the dialog all go by the same index. What is shown and
 * what is being restored are kept as ids, which still name the same version when the list has
 * moved on.
 */
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import type { ProfileHistory } from '#shared/profile/profile.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { compareProfiles } from './compare-profiles.js';
import { confirmReturn, returnToVersion } from './return-to-version.js';
import { SnapshotRow } from './snapshot-row.js';
import { useVersionContents } from './use-version-contents.js';
import { VersionDialog } from './version-dialog.js';

/** The last profiles that were replaced, to look at and to return to. */
export function ProfileHistoryPanel({ profile }: { profile: JsonRecord }) {
  const { data, error, reload } = useAnswer<ProfileHistory>('/api/profile/history');
  const versions = data?.snapshots ?? [];
  const contents = useVersionContents(versions);
  const [shown, setShown] = useState<string | null>(null);
  const [returning, setReturning] = useState<string | null>(null);
  // It is -1 when nothing is shown, and also when the version has dropped out of the list; the
  // dialog is not rendered then.
  const opened = versions.findIndex(({ id }) => id === shown);

  const restore = async (id: string) => {
    if (!(await confirmReturn())) return;
    // Set only after the user has agreed, so the row does not look busy while the question is
    // open.
    setReturning(id);
    // The dialog closes only if the restore worked; otherwise it stays on the same version.
    if (await returnToVersion(id)) setShown(null);
    setReturning(null);
  };
  // The list runs from the newest to the oldest: version 2 was replaced by version 1, and version
  // 0 by the profile of today. The result is undefined while one of the two is loading, or if one
  // failed to load or cannot be parsed, and the row then has no such line.
  const describe = (index: number) => {
    const before = contents[index]?.content?.profile;
    // What has replaced it.
    const after = index === 0 ? profile : contents[index - 1]?.content?.profile;
    return before && after ? describeDifference(before, after) : undefined;
  };
  return (
    <div className="flex flex-col gap-4">
      {!data && error && <ErrorState message={`Load failed: ${error}`} onRetry={() => void reload()} />}
      {!data && !error && <LoadingState label="Loading history…" />}
      {data && versions.length === 0 && (
        <EmptyState title="No snapshots yet. Snapshots are created automatically each time you save your profile." />
      )}
      {versions.length > 0 && (
        <ul aria-label="Snapshots" className="flex flex-col gap-2">
          {versions.map((snapshot, index) => (
            <SnapshotRow
              key={snapshot.id}
              snapshot={snapshot}
              difference={describe(index)}
              isNewest={index === 0}
              isBusy={returning === snapshot.id}
              onView={() => setShown(snapshot.id)}
              onRestore={() => void restore(snapshot.id)}
            />
          ))}
        </ul>
      )}
      <p className="max-w-[80ch] text-ink-faint text-xs">
        The last 3 canonical profile snapshots are archived automatically on each save — useful for comparing
        models side-by-side or rolling back an unwanted change.{' '}
        <b>Archived profiles don't affect active context injection.</b>
      </p>
      {shown && opened >= 0 && (
        <VersionDialog
          version={versions[opened]!}
          {...contents[opened]}
          profile={profile}
          isReturning={returning === shown}
          onReturn={() => void restore(shown)}
          onClose={() => setShown(null)}
        />
      )}
    </div>
  );
}

/**
 * So many labels are named, and the others are only counted.
 */
const NAMED = 2;

/** "Before you changed primary focus, tone and 3 more" would be long: the names are enough. */
function describeDifference(before: JsonRecord, after: JsonRecord): string {
  const names = compareProfiles(before, after).map(({ label }) => label);
  // Happens when the two differ in something that compareProfiles does not cover.
  if (names.length === 0) return 'Before a small change';
  // Five differences leave 3, which gives two names "and 3 more". A single one leaves -1 and two
  // leave 0, and then nothing is added.
  const rest = names.length - NAMED;
  return `Before a change of: ${names.slice(0, NAMED).join(', ')}${rest > 0 ? ` and ${rest} more` : ''}`;
}
