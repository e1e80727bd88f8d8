/*
 * Lists the chats held about a book and opens one in place of the list. Discussions keeps the id
 * of the open one, and both the row and the opened chat build their address from the book's path
 * and that id. The rows fetch their chat too, for a line of preview, so the list is usable before
 * those answers arrive. Nothing can be written here: the messages are only read.
 */
import { ArrowLeft } from 'lucide-react';
import { useState } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { countOf } from '#lib/words/count-of.js';
import { formatMoment } from '#lib/words/format-times.js';
import { toTypedPreview } from '#shared/markdown/plain-text.js';
import type { BookDiscussion, DiscussionSummary } from '#shared/notebook/book-club.js';
import { textOf } from '#shared/values/unknown-values.js';
import { PHONE_APP } from '../mobile-sync/phone-app.js';

/** What was said about the book on the phone. */
export function Discussions({ path, discussions }: { path: string; discussions: DiscussionSummary[] }) {
  const [openId, setOpenId] = useState<string | null>(null);
  // The id is encoded because it becomes one segment of the address: a slash in it would otherwise
  // start another. The book's path is used as it is, having been encoded already.
  if (openId !== null) {
    return (
      <Discussion path={`${path}/discussions/${encodeURIComponent(openId)}`} onBack={() => setOpenId(null)} />
    );
  }
  if (discussions.length === 0) {
    return <EmptyState title={`No discussions yet — start one in the Book tab of ${PHONE_APP}.`} />;
  }
  return (
    <ul aria-label="Discussions" className="flex flex-col gap-2">
      {discussions.map((discussion) => (
        <li key={discussion.id}>
          <DiscussionButton
            path={`${path}/discussions/${encodeURIComponent(discussion.id)}`}
            discussion={discussion}
            onOpen={() => setOpenId(discussion.id)}
          />
        </li>
      ))}
    </ul>
  );
}

type DiscussionButtonProps = { path: string; discussion: DiscussionSummary; onOpen: () => void };

/**
 * A component of its own because each row calls a hook, which React does not allow inside a loop
 * of changing length.
 */
function DiscussionButton({ path, discussion, onOpen }: DiscussionButtonProps) {
  const { pageAtStart, startedAt, messageCount } = discussion;
  // The summary's fields used here hold no text, so the row reads the whole discussion for its
  // first message. `first` is undefined while that is loading, after a failure and for an empty
  // chat. The preview is then missing, but the row can still be opened.
  const [first] = useAnswer<BookDiscussion>(path).data?.messages ?? [];
  return (
    <button
      type="button"
      onClick={onOpen}
      className="w-full rounded-lg border border-line bg-panel px-4 py-3 text-left hover:border-line-strong hover:bg-raised"
    >
      <span className="block font-medium">Chat from page {pageAtStart ?? '?'}</span>
      {first && <span className="line-clamp-2 text-ink-soft">{toTypedPreview(textOf(first.content))}</span>}
      <span className="block text-ink-faint text-sm">
        {startedAt && `${formatMoment(startedAt)} · `}
        {countOf(messageCount, 'message')}
      </span>
    </button>
  );
}

function Discussion({ path, onBack }: { path: string; onBack: () => void }) {
  const { data, error, reload } = useAnswer<BookDiscussion>(path, {
    failure: { otherwise: 'Failed to open discussion' },
  });
  // Error and messages do not exclude each other: when a reload fails, the error stands above what
  // was fetched before. The loading state needs both to be missing.
  return (
    <div className="flex flex-col items-start gap-4">
      <Button look="quiet" size="small" className="-ml-2" onClick={onBack}>
        <ArrowLeft /> All discussions
      </Button>
      {error && <ErrorState title="The discussions could not be loaded" message={error} onRetry={reload} />}
      {!data && !error && <LoadingState />}
      <ol aria-label="Messages" className="flex w-full flex-col gap-3">
        {(data?.messages ?? []).map(({ role, content }, index) => {
          // Any role other than 'user' is shown as Lumora's. The user's words appear literally,
          // with their line breaks kept by the styling, while the others are rendered as Markdown.
          const isUser = role === 'user';
          return (
            <li
              // biome-ignore lint/suspicious/noArrayIndexKey: messages have no ids, and are only ever added at the end
              key={index}
              className={`max-w-[85%] rounded-lg border px-4 py-3 ${isUser ? 'self-end border-line bg-raised' : 'self-start border-line border-l-2 border-l-sun bg-panel'}`}
            >
              <p className="mb-1 text-ink-faint text-xs">{isUser ? 'You' : 'Lumora'}</p>
              {isUser ? (
                <p className="whitespace-pre-wrap break-words">{textOf(content)}</p>
              ) : (
                <MarkdownLite text={textOf(content)} />
              )}
            </li>
          );
        })}
      </ol>
    </div>
  );
}
