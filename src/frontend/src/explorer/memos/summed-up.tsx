/*
 * Lists what a memo was made from and lets the reader open those entries that can be opened. The
 * linked records are fetched by the memo's id and gathered in a map, so that records of one
 * conversation and one local day make a single row. A row of a conversation hands it to the parent
 * through onOpen; another uses the opener of its record, or stays plain text where there is none.
 */
import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { ShowMore } from '#lib/ui/show-more.js';
import { formatDay } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { nameConversation } from '#shared/memory/conversation-title.js';
import type { LinkedMemories, MemoryRecord } from '#shared/memory/memory-search.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { localDay } from '#shared/values/local-day.js';
import { conversationOf, type OpenConversation } from '../conversations/open-conversation.js';
import { describeType } from '../records/memory-type-badge.js';
import { openerOf } from '../records/open-record.js';
import { titleOf } from '../records/readable-record.js';
import { headingOf, spokenText } from '../search/result-text.js';

const SHOWN = 12;
const OPENING_LENGTH = 140;
/**
 * Shared by rows that are buttons and rows that are not, so that both line up.
 */
const ROW_LOOK = 'flex w-full items-center gap-3 px-1 py-2 text-left';

type SummedUpProps = { memoId: string; onOpen: (conversation: OpenConversation) => void };

/**
 * The record is the first of its group and speaks for the whole row. Where open is null, the row
 * cannot be clicked.
 */
type Origin = { record: MemoryRecord; open: (() => void) | null };

/** What a memo was made of: each day of a conversation once, and whatever else was written or noted. */
export function SummedUp({ memoId, onOpen }: SummedUpProps) {
  // Grows by four times SHOWN with each request for more: 12, then 60, then 108.
  const [shown, setShown] = useState(SHOWN);
  const { data } = useAnswer<LinkedMemories>(`/api/memo/${encodeURIComponent(memoId)}/linked`);
  // A Map keeps the order of insertion, so the rows follow the order in which the server names the
  // records.
  const origins = new Map<unknown, Origin>();
  let areConversations = true;
  for (const record of data?.originals ?? []) {
    const conversation = conversationOf(record);
    // Two records of one conversation from the same day share a key, and one from the next day
    // gets its own. A record outside a conversation is its own key by identity, so it is not
    // merged with another.
    const key = conversation ? `${conversation.id} ${localDay(record.timestamp ?? '')}` : record;
    // A single record of another kind is enough to make the heading speak of memories instead of
    // conversations.
    if (!conversation) areConversations = false;
    if (!origins.has(key))
      origins.set(key, { record, open: conversation ? () => onOpen(conversation) : openerOf(record) });
  }
  // Also true while the answer is still awaited, so no heading appears before there is something
  // to list.
  if (origins.size === 0) return null;
  const [one, many] = areConversations ? ['this conversation', 'conversations'] : ['this', 'memories'];
  return (
    <section aria-label="Made from">
      <h3 className="mb-1 font-medium text-ink-faint text-sm">
        Made from {origins.size === 1 ? one : `${origins.size} ${many}`}
      </h3>
      <ul className="divide-y divide-line border-line border-y">
        {[...origins.values()].slice(0, shown).map(({ record, open }) => (
          <li key={record.id}>
            {open ? (
              <button type="button" onClick={open} className={`${ROW_LOOK} group hover:bg-raised/60`}>
                <OriginText record={record} />
                <ChevronRight aria-hidden className="size-4 text-ink-faint group-hover:text-ink" />
              </button>
            ) : (
              <div className={ROW_LOOK}>
                <OriginText record={record} />
              </div>
            )}
          </li>
        ))}
      </ul>
      <ShowMore
        shown={Math.min(shown, origins.size)}
        total={origins.size}
        onMore={() => setShown(shown + 4 * SHOWN)}
      />
    </section>
  );
}

function OriginText({ record }: { record: MemoryRecord }) {
  // A conversation is called by its name, anything else by its type.
  const from = conversationOf(record) ? nameConversation(titleOf(record)) : describeType(record);
  return (
    <span className="min-w-0 flex-1">
      <span className="block truncate text-sm">
        {headingOf(record) || shortenText(spokenText(record), OPENING_LENGTH)}
      </span>
      <span className="text-ink-faint text-xs">{joinFacts(from, formatDay(record.timestamp))}</span>
    </span>
  );
}
