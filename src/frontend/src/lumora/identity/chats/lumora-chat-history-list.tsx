/*
 * Shows the earlier chats with a search, a refresh and a delete that asks first. The caller owns
 * the conversations, the query and the error, and hears of each wish through a callback; the only
 * state here is which row is asking. Typing goes out through `onQuery` and comes back as a new
 * `query` and `found`, so no filtering happens here.
 */
import { MessagesSquare } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { RefreshButton } from '#lib/ui/refresh-button.js';
import { SearchField } from '#lib/ui/search-field.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import type { OverlayConversationSummary } from '#shared/lumora/lumora-chat.js';
import { talkToLumora } from '../../chat/ask-lumora.js';
import { LumoraChatHistoryRow } from './lumora-chat-history-row.js';

type LumoraChatHistoryListProps = {
  /** Null until they are loaded. */
  found: OverlayConversationSummary[] | null;
  /** What was said in them, or a part of their titles. */
  query: string;
  /**
   * Gets the text as it was typed, with its spaces.
   */
  onQuery: (query: string) => void;
  /**
   * While it is set, it takes the place of the list, even if conversations are at hand.
   */
  error: string | null;
  /**
   * Serves the refresh button as well as the retry after an error.
   */
  reload: () => Promise<void>;
  onOpen: (conversation: OverlayConversationSummary) => void;
  /** Rejects with what went wrong. */
  onDelete: (id: string) => Promise<void>;
};

/** All that the user and Lumora have said to each other in her panel. */
export function LumoraChatHistoryList({
  found,
  query,
  onQuery,
  error,
  reload,
  onOpen,
  onDelete,
}: LumoraChatHistoryListProps) {
  // One id instead of a flag in each row: asking about a second chat takes back the question about
  // the first.
  const [confirmingId, setConfirmingId] = useState<string | null>(null);
  // Used only to choose what an empty list says. A query of nothing but spaces counts as no
  // search, so the user is offered a new chat instead of being told that nothing matches.
  const wanted = query.trim();
  // The order of the checks counts. The error comes first, as `found` may still be null then and
  // would look like loading without end; null has to be ruled out before the length is read.
  return (
    <div className="flex flex-col gap-4">
      <header className="flex items-start justify-between gap-6">
        <div>
          <h2 className="font-semibold text-base">Lumora chat history</h2>
          <p className="text-ink-faint text-sm">
            Conversations from the global Lumora overlay. Click to resume; trash to delete. New chats start in
            the overlay (Ctrl/Cmd+H).
          </p>
        </div>
        <RefreshButton onClick={reload} />
      </header>
      <SearchField
        label="Search past conversations"
        placeholder="Search past conversations…"
        autoFocus
        value={query}
        onChange={onQuery}
      />
      {error ? (
        <ErrorState title="Your chats could not be loaded" message={error} onRetry={reload} />
      ) : !found ? (
        <LoadingState />
      ) : found.length > 0 ? (
        <RowList label="Lumora chat history">
          {found.map((conversation) => (
            <LumoraChatHistoryRow
              key={conversation.id}
              conversation={conversation}
              isConfirming={conversation.id === confirmingId}
              onOpen={() => {
                // A question still open on another row is withdrawn, so it does not wait there
                // when the user comes back.
                setConfirmingId(null);
                onOpen(conversation);
              }}
              onAskDelete={() => setConfirmingId(conversation.id)}
              onConfirmDelete={async () => {
                // If this rejects, the next line is not reached: the question stays open for
                // another try, and the error goes on to the row that asked.
                await onDelete(conversation.id);
                setConfirmingId(null);
              }}
              onCancelDelete={() => setConfirmingId(null)}
            />
          ))}
        </RowList>
      ) : (
        <EmptyState
          icon={<MessagesSquare />}
          title={
            wanted
              ? `No conversations match "${query}".`
              : 'No conversations yet. Open Lumora (Ctrl/Cmd+H) and start a chat — it will appear here.'
          }
          action={!wanted && <Button onClick={talkToLumora}>Talk to Lumora</Button>}
        />
      )}
    </div>
  );
}
