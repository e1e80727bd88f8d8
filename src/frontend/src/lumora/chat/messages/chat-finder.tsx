import { Button } from '#lib/ui/button.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { SearchField } from '#lib/ui/search-field.js';
import { formatAge } from '#lib/words/format-times.js';
import { toTypedPreview } from '#shared/markdown/plain-text.js';
import { useChatHistory } from '../../identity/chats/use-chat-history.js';
import { focusMessageField } from '../conversation/draft.js';
import { loadConversation, showChatFinder, useConversation } from '../conversation/lumora-conversation.js';

/** All earlier conversations, in place of the one that is open: by what was said in them, one goes on with any. */
export function ChatFinder() {
  const { found, query, onQuery, error } = useChatHistory(true);
  const currentId = useConversation(({ conversationId }) => conversationId);
  const close = () => {
    showChatFinder(false);
    focusMessageField();
  };
  const goOn = (id: string, foundAt?: string) => {
    void loadConversation(id, foundAt);
    focusMessageField();
  };
  return (
    <search
      className="flex min-h-0 flex-1 flex-col gap-2 px-3 pt-3"
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return;
        // The panel stays.
        event.preventDefault();
        close();
      }}
    >
      <div className="flex items-center gap-1">
        <SearchField
          label="Search in all chats"
          value={query}
          onChange={onQuery}
          isSmall
          autoFocus
          className="flex-1"
        />
        <Button size="small" look="quiet" onClick={close}>
          Back
        </Button>
      </div>
      {error && <p className="px-3 text-ink-soft text-sm">They cannot be read now. {error}</p>}
      {found?.length === 0 && (
        <p className="px-3 text-ink-faint text-sm">
          {query.trim() ? `Nobody has spoken of “${query.trim()}”.` : 'No chats yet.'}
        </p>
      )}
      <ul aria-label="Earlier conversations" className="min-h-0 flex-1 overflow-y-auto pb-3 text-sm">
        {found?.map(({ id, title, excerpt, foundAt, updatedAt, createdAt }) => (
          <li key={id}>
            <button
              type="button"
              aria-current={id === currentId}
              onClick={() => goOn(id, foundAt)}
              className="w-full rounded-md px-3 py-1.5 text-left hover:bg-raised aria-current:text-sun"
            >
              <span className="flex items-baseline gap-3">
                <span className="min-w-0 flex-1 truncate">{toTypedPreview(title)}</span>
                <span className="shrink-0 text-ink-faint text-xs">
                  <RelativeTime time={updatedAt || createdAt} format={formatAge} />
                </span>
              </span>
              {excerpt && <span className="line-clamp-2 text-ink-faint text-xs">{excerpt}</span>}
            </button>
          </li>
        ))}
      </ul>
    </search>
  );
}
