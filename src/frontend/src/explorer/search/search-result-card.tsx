import type { MemoryRecord } from '../../../../shared/memory-search.js';
import { classNames } from '../../lib/class-names.js';
import { formatDay } from '../../lib/format-times.js';
import { Button } from '../../lib/ui/button.js';
import { useProjects } from '../../projects/project-list.js';
import { highlightFindMatches } from '../find/highlight-find-matches.js';
import { MemoryTypeBadge } from '../records/memory-type-badge.js';
import { openConversationOf, openerOf } from '../records/open-record.js';
import { titleOf } from '../records/readable-record.js';
import { MemoSources } from './memo-sources.js';
import { excerptOf, headingOf } from './result-text.js';

const MEMO_TYPES = ['memo', 'consolidation_memo'];

type SearchResultCardProps = {
  record: MemoryRecord;
  /** What was looked for. */
  query: string;
  isSelected: boolean;
  /** For the record itself, and for what a memo sums up. */
  onSelect: (record: MemoryRecord) => void;
};

export function SearchResultCard({ record, query, isSelected, onSelect }: SearchResultCardProps) {
  const { id, type, timestamp } = record;
  const { data: projects } = useProjects();
  const openConversation = openConversationOf(record, projects ?? []);
  const open = openConversation ?? openerOf(record);
  const title = headingOf(record);
  const source = titleOf(record);
  const { text, term } = excerptOf(record, query);
  const day = (
    <span className="ml-auto shrink-0 text-ink-faint text-xs tabular-nums">{formatDay(timestamp)}</span>
  );
  return (
    <li
      className={classNames(
        'relative border-line border-b px-3 py-2.5',
        isSelected
          ? 'bg-raised before:absolute before:inset-y-0 before:left-0 before:w-0.5 before:bg-sun'
          : 'hover:bg-raised/60',
      )}
    >
      <button
        type="button"
        aria-current={isSelected || undefined}
        onClick={() => onSelect(record)}
        // All of the card is the button, but for the controls in it.
        className="block w-full text-left text-ink-soft text-sm outline-none after:absolute after:inset-0 focus-visible:after:outline-2 focus-visible:after:outline-sun focus-visible:after:-outline-offset-2"
      >
        {title && (
          <span className="flex items-baseline gap-3">
            <span className="min-w-0 flex-1 truncate font-medium text-ink">
              {highlightFindMatches(title, term || query.trim(), 0)}
            </span>
            {day}
          </span>
        )}
        <span className="line-clamp-3 break-words">{highlightFindMatches(text, term, 0)}</span>
      </button>
      <p className="mt-1.5 flex items-center gap-2">
        <MemoryTypeBadge record={record} />
        {source !== title && <span className="min-w-0 truncate text-ink-faint text-xs">{source}</span>}
        {open && (
          <Button
            size="small"
            look="quiet"
            title="Open in dedicated view"
            className="relative z-10 h-5! px-1.5!"
            onClick={open}
          >
            {openConversation ? 'Open conversation' : 'Open'}
          </Button>
        )}
        {!title && day}
      </p>
      {id && MEMO_TYPES.includes(type) && <MemoSources memoId={id} onSelect={onSelect} />}
    </li>
  );
}
