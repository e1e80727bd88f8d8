import { BookOpen } from 'lucide-react';
import { useState } from 'react';
import { ItemList } from '../../lib/ui/list/item-list.js';
import { ListDetail } from '../../lib/ui/list/list-detail.js';
import { RelativeTime } from '../../lib/ui/relative-time.js';
import { EmptyState, ErrorState, LoadingState } from '../../lib/ui/states.js';
import { formatRelative } from '../format-relative.js';
import { JournalReader } from './journal-reader.js';
import { ModelBadge } from './model-badge.js';
import { useJournal } from './use-journal.js';

/** What AI partners write about their sessions with the user: the list at the left, the open entry beside it. */
export function JournalTab({ profileId }: { profileId: string }) {
  const [openId, setOpenId] = useState<string | null>(null);
  const { entries, error, reload } = useJournal(profileId);

  if (!entries) {
    return error ? (
      <ErrorState message={error} onRetry={reload} />
    ) : (
      <LoadingState label="Loading journal…" />
    );
  }
  if (entries.length === 0) {
    return (
      <EmptyState
        icon={<BookOpen />}
        title="No journal entries yet"
        hint={`This profile's reflective journal lives here. Entries are written by the AI itself — via the /journal skill in Claude Code, or any connected MCP client — capturing what sessions were like, not just what was done. Use the "Connect an AI Client" button above to link Claude Code or another AI client to this Kestrelbay.`}
      />
    );
  }
  const open = entries.find(({ id }) => id === openId);
  return (
    <div className="h-[calc(100vh-16rem)] min-h-96 overflow-hidden rounded-lg border border-line bg-panel">
      <ListDetail
        name="agent-journal"
        label="Journal entries"
        startWidth={380}
        openKey={openId}
        onClose={() => setOpenId(null)}
        list={
          <ItemList
            label="Journal entries"
            items={entries}
            itemKey={({ id }) => id}
            openKey={openId}
            onOpen={({ id }) => setOpenId(id)}
            row={({ title, modelDisplayName, createdAt }) => ({
              title,
              detail: <ModelBadge name={modelDisplayName} />,
              meta: <RelativeTime time={createdAt} format={formatRelative} />,
            })}
            error={error}
            onRetry={reload}
            empty={null}
          />
        }
        detail={
          open ? (
            <JournalReader entryId={open.id} profileId={open.profileId} />
          ) : (
            <EmptyState icon={<BookOpen />} title="Select an entry to read it here" />
          )
        }
      />
    </div>
  );
}
