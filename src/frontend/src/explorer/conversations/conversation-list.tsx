import { MessagesSquare } from 'lucide-react';
import { useState } from 'react';
import { ASKED_AHEAD_MS, useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { ItemList } from '#lib/ui/list/item-list.js';
import { ShowMore } from '#lib/ui/show-more.js';
import { EmptyState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import { formatPeriod, formatWeekday } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { previewQuestion } from '#lib/words/preview-question.js';
import { sourceDisplayName } from '#lib/words/source-names.js';
import { toTypedPreview } from '#shared/markdown/plain-text.js';
import { nameConversation } from '#shared/memory/conversation-title.js';
import type { PastConversation, PastConversations } from '#shared/memory/past-conversations.js';
import { SourceDot } from '../sources/source-dot.js';
import { conversationsPath } from './conversations-path.js';
import type { OpenConversation } from './open-conversation.js';

/** The id of the list, by which the search field leads there. */
export const CONVERSATION_LIST = 'explorer-conversations';

type ConversationListProps = {
  /** A family of sources; empty for all. */
  source: string;
  open: OpenConversation | null;
  onOpen: (conversation: OpenConversation) => void;
};

/** What was talked about, day by day, the latest first. */
export function ConversationList({ source, open, onOpen }: ConversationListProps) {
  const [shown, setShown] = useState<number>();
  const {
    data: answer,
    error,
    reload,
  } = useAnswer<PastConversations>(conversationsPath({ source, max: shown }), {
    failure: 'Your conversations could not be listed',
    freshForMs: ASKED_AHEAD_MS,
  });
  const data = useLastAnswer(answer);
  const items = data?.conversations ?? null;
  const places = new Map(items?.map((item, place) => [item, place]));
  const periodAt = (place: number) => items?.[place] && formatPeriod(items[place].endedAt);
  const opened = open && items?.find((item) => isOpen(item, open));
  return (
    <>
      <ItemList
        label="Conversations"
        id={CONVERSATION_LIST}
        name={`conversations ${source}`}
        query={source}
        items={items}
        itemKey={keyOf}
        row={(item) => {
          const place = places.get(item) ?? 0;
          const period = periodAt(place);
          const name = nameConversation(item.title);
          // What was said here needs no source.
          const from = item.source === 'kestrelbay' ? '' : sourceDisplayName(item.source);
          const title =
            toTypedPreview(item.chatName ?? '') || previewQuestion(item.opening, item.openingAuthor) || name;
          return {
            heading: period === periodAt(place - 1) ? undefined : period,
            icon: <SourceDot source={item.source} />,
            title,
            // Many a conversation is called by its first question.
            detail: joinFacts(name !== title && name, from, countQuestions(item)),
            meta: formatWeekday(item.endedAt),
          };
        }}
        openKey={opened && keyOf(opened)}
        onOpen={({ id, chat, endedAt }) => onOpen({ id, chat, at: endedAt })}
        error={error}
        onRetry={reload}
        empty={
          <EmptyState
            icon={<MessagesSquare />}
            title="No conversations yet"
            hint="What you talk about will stand here by day, and is found by a word. You can bring in what you said to ChatGPT, Claude and others."
            action={
              <Button look="primary" onClick={() => openView('ingestion')}>
                Bring in your chats
              </Button>
            }
          />
        }
      />
      {data && (
        <ShowMore
          shown={data.conversations.length}
          total={data.total}
          onMore={() => setShown(data.conversations.length * 4)}
        />
      )}
    </>
  );
}

const keyOf = ({ id, chat, startedAt }: PastConversation) => `${id} ${chat} ${startedAt}`;

function isOpen({ id, chat, startedAt, endedAt }: PastConversation, open: OpenConversation): boolean {
  return (
    id === open.id &&
    chat === (open.chat ?? chat) &&
    (!open.at || (startedAt <= open.at && open.at <= endedAt))
  );
}

function countQuestions({ questionCount }: PastConversation): string {
  return questionCount > 1 ? `${questionCount.toLocaleString()} questions` : '';
}
