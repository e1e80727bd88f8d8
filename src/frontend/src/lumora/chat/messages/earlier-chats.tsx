import { useAnswer } from '#lib/server/use-answer.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { formatAge } from '#lib/words/format-times.js';
import type { OverlayConversationsAnswer } from '#shared/lumora/lumora-chat.js';
import { toTypedPreview } from '#shared/markdown/plain-text.js';
import { focusMessageField } from '../conversation/draft.js';
import { loadConversation, showChatFinder } from '../conversation/lumora-conversation.js';
import { CONVERSATIONS_PATH } from '../conversation/settle-tools.js';

const SHOWN_COUNT = 3;

/** The way back into what was said before. */
export function EarlierChats() {
  const conversations = useAnswer<OverlayConversationsAnswer>(CONVERSATIONS_PATH).data?.conversations ?? [];
  if (conversations.length === 0) return null;
  return (
    <section aria-labelledby="earlier-chats" className="text-sm">
      <header className="mb-1 flex items-baseline justify-between px-3 text-ink-faint text-xs">
        <h3 id="earlier-chats">Go on with</h3>
        {conversations.length > SHOWN_COUNT && (
          <button
            type="button"
            onClick={() => showChatFinder(true)}
            className="hover:text-ink hover:underline"
          >
            All {conversations.length} chats
          </button>
        )}
      </header>
      <ul>
        {conversations.slice(0, SHOWN_COUNT).map(({ id, title, updatedAt, createdAt }) => (
          <li key={id}>
            <button
              type="button"
              onClick={() => {
                void loadConversation(id);
                focusMessageField();
              }}
              className="flex w-full items-baseline gap-3 rounded-md px-3 py-1.5 text-left text-ink-soft transition-colors hover:bg-raised hover:text-ink"
            >
              <span className="min-w-0 flex-1 truncate">{toTypedPreview(title) || 'Untitled chat'}</span>
              <span className="shrink-0 text-ink-faint text-xs">
                <RelativeTime time={updatedAt || createdAt} format={formatAge} />
              </span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}
