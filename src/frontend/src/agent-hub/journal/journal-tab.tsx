/*
 * Lists the journal entries that useJournal gathers for the open profile, and opens the chosen one
 * in a JournalReader beside the list. The row and the opened entry take their actions from the
 * same function, so both offer the same.
 */
import { BookOpen } from 'lucide-react';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { formatRelative } from '../format-relative.js';
import { listPageActions } from '../page-actions.js';
import { RecordReader } from '../record-reader.js';
import { JournalReader } from './journal-reader.js';
import { ModelBadge } from './model-badge.js';
import { type JournalEntry, useJournal } from './use-journal.js';

/** What AI partners write about their sessions with the user. */
export function JournalTab({ profileId }: { profileId: string }) {
  // The entries are undefined until the profile's own list has come; an empty list passes the
  // check below and leads to the hint for an empty journal.
  const { entries, error, reload } = useJournal(profileId);
  // An entry may lie in the partner's notebook. Its own profileId goes into the request, and the
  // comparison decides whether it can be opened in the notebook: with profile a open, an entry of
  // b offers Delete alone.
  const actionsOf = ({ id, title, profileId: owner }: JournalEntry) =>
    listPageActions({ pageId: id, profileId: owner, title }, owner === profileId);

  if (!entries) {
    return error ? (
      <ErrorState message={error} onRetry={reload} />
    ) : (
      <LoadingState label="Loading journal…" />
    );
  }
  return (
    <RecordReader
      name="agent-journal"
      label="Journal entries"
      empty={
        <EmptyState
          icon={<BookOpen />}
          title="No journal entries yet"
          hint={`This profile's reflective journal lives here. Entries are written by the AI itself — via the /journal skill in Claude Code, or any connected MCP client — capturing what sessions were like, not just what was done. Use the "Connect an AI Client" button above to link Claude Code or another AI client to this Kestrelbay.`}
        />
      }
      items={entries}
      itemKey={({ id }) => id}
      row={(entry) => ({
        title: entry.title,
        detail: <ModelBadge name={entry.modelDisplayName} />,
        meta: <RelativeTime time={entry.createdAt} format={formatRelative} />,
        actions: actionsOf(entry),
      })}
      error={error}
      onRetry={reload}
    >
      {(entry) => <JournalReader entryId={entry.id} profileId={entry.profileId} actions={actionsOf(entry)} />}
    </RecordReader>
  );
}
