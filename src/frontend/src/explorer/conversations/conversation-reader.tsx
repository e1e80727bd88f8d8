import { ChevronDown, ChevronUp } from 'lucide-react';
import { useEffect, useMemo, useRef, useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { formatDay } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { isModelKnown, nameModel } from '#lib/words/model-names.js';
import { previewQuestion } from '#lib/words/preview-question.js';
import { readableText, withoutPictureNotes } from '#lib/words/readable-memory.js';
import { sourceDisplayName } from '#lib/words/source-names.js';
import { nameAuthor } from '#shared/graph/message-author.js';
import { toPreview, toTypedPreview } from '#shared/markdown/plain-text.js';
import { nameConversation } from '#shared/memory/conversation-title.js';
import type { ConversationText, PastMessage } from '#shared/memory/past-conversations.js';
import { localDay } from '#shared/values/local-day.js';
import { ConversationFileViewer } from '../files/conversation-file-viewer.js';
import { type ConversationTurn, nameSenders, readForm } from '../files/conversation-turns.js';
import { listFindMarks } from '../find/find-matches.js';
import { pickTerm } from '../reader/pick-term.js';
import { ReaderFrame } from '../reader/reader-frame.js';
import { ConversationActions } from './conversation-actions.js';
import type { OpenConversation } from './open-conversation.js';

const OPENING_LENGTH = 80;

type ConversationReaderProps = {
  conversation: OpenConversation;
  /** What it was found by. */
  query: string;
  onClose: () => void;
  /** Called when the conversation was deleted or brought back, which the search has to be told. */
  onChanged?: () => void;
};

/** A past conversation, beginning with the day that was asked for. */
export function ConversationReader({
  conversation: { id, chat, at, memoryId },
  ...props
}: ConversationReaderProps) {
  const { data, error, reload } = useAnswer<ConversationText>(
    `/api/past-conversations/${encodeURIComponent(id)}`,
  );
  if (!data) {
    return error ? (
      <ErrorState title="This conversation could not be opened" message={error} onRetry={reload} />
    ) : (
      <LoadingState label="Opening the conversation…" />
    );
  }
  return <Conversation key={`${id} ${chat} ${at}`} {...{ data, chat, at, memoryId }} {...props} />;
}

type ConversationProps = Omit<OpenConversation, 'id'> &
  Omit<ConversationReaderProps, 'conversation'> & { data: ConversationText };

function Conversation({ data, chat, at, memoryId, query, onClose, onChanged }: ConversationProps) {
  const found = data.messages.find(({ ids }) => memoryId && ids.includes(memoryId));
  const shownChat = chat ?? found?.chat;
  const days = useMemo(() => {
    const isWanted = (message: PastMessage) => shownChat === undefined || message.chat === shownChat;
    return groupByDay(data.messages.filter(isWanted));
  }, [data, shownChat]);
  const [range, setRange] = useState(() => {
    const asked = days.findIndex(([first]) => at && localDay(first!.timestamp) === localDay(at));
    const start = asked < 0 ? days.length - 1 : asked;
    return { start, end: start + 1 };
  });
  const shown = useMemo(() => days.slice(range.start, range.end).flat(), [days, range]);
  const turns = useMemo(() => nameSenders(shown.map(toTurn)), [shown]);
  const text = turns.map(({ plainText }) => plainText).join('\n');

  const foundAt = found ? shown.indexOf(found) : -1;
  // The words may stand anywhere in the conversation: what was clicked is where they are looked at first.
  const hit = turns.findIndex(
    ({ plainText }, place) => place >= foundAt && pickTerm(plainText, query) !== '',
  );
  const term = query && pickTerm(hit < 0 ? text : turns[hit]!.plainText, query);
  const marksBefore = turns
    .slice(0, Math.max(hit, 0))
    .reduce((count, { plainText }) => count + listFindMarks(plainText, term).length, 0);

  const frame = useRef<HTMLDivElement>(null);
  // What was found by its meaning holds no word to go to.
  // biome-ignore lint/correctness/useExhaustiveDependencies: where the user goes from there is up to them
  useEffect(() => {
    if (foundAt > 0 && !term) frame.current?.querySelectorAll('ol > li')[foundAt]?.scrollIntoView();
  }, []);

  const [before, after] = [days[range.start - 1], days[range.end]];
  const lastDay = shown.at(-1)?.timestamp;
  const firstDay = shown[0]?.timestamp;
  const name = nameConversation(data.title);
  // All of a canvas bears no name of one chat on it.
  const chatName = shown[0]?.chat === shownChat && shown[0]?.chatName;
  // All chats on a canvas bear the name of its project.
  const opening = days[0] && readOpening(days[0][0]!);
  const period = [...new Set([formatDay(firstDay), formatDay(lastDay)])].join(' – ');
  return (
    <ReaderFrame
      title={
        (chatName && toTypedPreview(chatName)) ||
        (shownChat === undefined && name) ||
        opening ||
        'Conversation'
      }
      facts={joinFacts((chatName || shownChat !== undefined) && name, sourceDisplayName(data.source), period)}
      content={text}
      initialQuery={term}
      initialMatch={marksBefore + 1}
      actions={
        <ConversationActions
          {...{ data, shown }}
          read={shown[Math.max(hit, foundAt, 0)]}
          isWhole={!before && !after}
          onDeleted={() => {
            onClose();
            onChanged?.();
          }}
          onReturn={onChanged}
        />
      }
      onClose={onClose}
    >
      {(findTerm, currentMatch) => (
        <div ref={frame} className="flex max-w-3xl flex-col gap-3">
          {before && (
            <Button
              look="quiet"
              size="small"
              className="self-center"
              onClick={() => setRange({ ...range, start: range.start - 1 })}
            >
              <ChevronUp /> Before that, on {formatDay(before[0]!.timestamp)}
            </Button>
          )}
          <ConversationFileViewer source={data.file?.source} {...{ text, turns, findTerm, currentMatch }} />
          {after && (
            <Button
              look="quiet"
              size="small"
              className="self-center"
              onClick={() => setRange({ ...range, end: range.end + 1 })}
            >
              <ChevronDown /> It went on, on {formatDay(after[0]!.timestamp)}
            </Button>
          )}
        </div>
      )}
    </ReaderFrame>
  );
}

function readOpening({ isUser, author, text }: PastMessage): string {
  return isUser ? previewQuestion(text, author, OPENING_LENGTH) : toPreview(text, OPENING_LENGTH);
}

function groupByDay(messages: readonly PastMessage[]): PastMessage[][] {
  const days: PastMessage[][] = [];
  let last = '';
  for (const message of messages) {
    const day = localDay(message.timestamp);
    if (day === last) days.at(-1)!.push(message);
    else days.push([message]);
    last = day;
  }
  return days;
}

function toTurn({ isUser, author, text, pictures, model, timestamp }: PastMessage): ConversationTurn {
  // The pictures themselves are shown.
  const content = readableText(pictures ? withoutPictureNotes(text) : text);
  const asking = author && nameAuthor(author);
  const speaker = isUser ? asking || 'You' : isModelKnown(model) ? nameModel(model!) : 'Assistant';
  return { isUser, speaker, ...readForm(content, isUser && !author), pictures, timestamp };
}
