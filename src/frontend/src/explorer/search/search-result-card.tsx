import { cutText } from '../../../../shared/cut-text.js';
import type { MemoryRecord } from '../../../../shared/memory-search.js';
import { classNames } from '../../lib/class-names.js';
import { Button } from '../../lib/ui/button.js';
import { formatDay } from '../records/memory-record.js';
import { MemoryTypeBadge } from '../records/memory-type-badge.js';
import { openerOf } from '../records/open-record.js';
import { MemoSources } from './memo-sources.js';

const PREVIEW_LENGTH = 120;
const MEMO_TYPES = ['memo', 'consolidation_memo'];

type SearchResultCardProps = {
  record: MemoryRecord;
  isSelected: boolean;
  /** For the record itself, and for what a memo sums up. */
  onSelect: (record: MemoryRecord) => void;
};

export function SearchResultCard({ record, isSelected, onSelect }: SearchResultCardProps) {
  const { id, type, content, timestamp } = record;
  const open = openerOf(record);
  return (
    <li
      className={classNames(
        'relative border-line border-b px-3 py-2.5',
        isSelected
          ? 'bg-raised before:absolute before:inset-y-0 before:left-0 before:w-0.5 before:bg-sun'
          : 'hover:bg-raised/60',
      )}
    >
      <p className="flex items-center gap-2">
        <MemoryTypeBadge record={record} />
        {open && (
          <Button
            size="small"
            look="quiet"
            title="Open in dedicated view"
            className="relative z-10 h-5! px-1.5!"
            onClick={open}
          >
            Open
          </Button>
        )}
        <span className="ml-auto text-ink-faint text-xs tabular-nums">{formatDay(timestamp)}</span>
      </p>
      <button
        type="button"
        aria-current={isSelected || undefined}
        onClick={() => onSelect(record)}
        // All of the card is the button, but for the controls in it.
        className="mt-1 block w-full text-left text-sm outline-none after:absolute after:inset-0 focus-visible:after:outline-2 focus-visible:after:outline-sun focus-visible:after:-outline-offset-2"
      >
        <span className="line-clamp-2 break-words">{cutText(content, PREVIEW_LENGTH)}</span>
      </button>
      {id && MEMO_TYPES.includes(type) && <MemoSources memoId={id} onSelect={onSelect} />}
    </li>
  );
}
