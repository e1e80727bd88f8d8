/*
 * Lists, beneath a memo, the records that it sums up. The request stays paused while the list is
 * closed, so opening it is what starts the loading. The answer then feeds the count in the label,
 * the error, the line for an empty list and the entries. A click on an entry hands its whole
 * record to `onSelect`, and the caller decides what follows.
 */
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { formatDay } from '#lib/words/format-times.js';
import type { LinkedMemories, MemoryRecord } from '#shared/memory/memory-search.js';
import { cutText } from '#shared/texts/cut-text.js';
import { describeType } from '../records/memory-type-badge.js';

const PREVIEW_LENGTH = 100;

type MemoSourcesProps = { memoId: string; onSelect: (record: MemoryRecord) => void };

/** What a memo sums up, loaded once somebody wants to see it. */
export function MemoSources({ memoId, onSelect }: MemoSourcesProps) {
  const [isOpen, setIsOpen] = useState(false);
  // The id becomes one segment of the path, so it is encoded: a slash in it would lead to another
  // route.
  const { data, error, isLoading } = useAnswer<LinkedMemories>(
    `/api/memo/${encodeURIComponent(memoId)}/linked`,
    { isPaused: !isOpen },
  );
  // Undefined until there is an answer, which the label keeps apart from 0: without an answer it
  // invites to show the sources, while 0 reads "0 source conversations" and 1 loses the plural
  // "s".
  const count = data?.originals.length;
  return (
    <div className="relative z-10 mt-1.5 text-xs">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="text-ink-faint hover:text-ink"
      >
        {isOpen ? '▾' : '▸'}{' '}
        {isLoading
          ? 'Loading sources…'
          : count === undefined
            ? 'Show source conversations'
            : `${count} source conversation${count === 1 ? '' : 's'}`}
      </button>
      {isOpen && error && <p className="mt-1 text-bad">{error}</p>}
      {isOpen && count === 0 && <p className="mt-1 text-ink-faint">No linked source conversations.</p>}
      {isOpen && data && data.originals.length > 0 && (
        <ul className="mt-1 flex flex-col border-line border-l pl-2">
          {data.originals.map((record, index) => (
            <li key={record.id ?? index}>
              <button
                type="button"
                onClick={() => onSelect(record)}
                className="w-full rounded-sm px-1.5 py-1 text-left hover:bg-line/60"
              >
                <span className="text-ink-faint">{describe(record)}</span>
                <span className="line-clamp-2 break-words text-ink-soft">
                  {cutText(record.content, PREVIEW_LENGTH)}
                </span>
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

function describe(record: MemoryRecord): string {
  const day = formatDay(record.timestamp);
  // An empty `day` is itself what `&&` yields, so the type then stands without a dot after it.
  return `${describeType(record)}${day && ` · ${day}`}`;
}
