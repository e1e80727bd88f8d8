import { RotateCcw, Trash2 } from 'lucide-react';
import type { ArchivedMemory } from '../../../shared/archived-memories.js';
import { tagValue } from '../explorer/records/memory-record.js';
import { memorySourceLabel } from '../explorer/sources/source-families.js';
import { formatMoment } from '../lib/format-times.js';
import { folderDisplayName } from '../lib/source-names.js';
import { Button } from '../lib/ui/button.js';
import { Row } from '../lib/ui/list/row.js';
import { RelativeTime } from '../lib/ui/relative-time.js';
import { TintedBadge } from '../lib/ui/tinted-badge.js';
import { describeReason } from './archive-reasons.js';
import { ArchivedText } from './archived-text.js';
import { readEntryText } from './entry-text.js';

type ArchivedMemoryRowProps = {
  memory: ArchivedMemory;
  isTicked: boolean;
  isBusy: boolean;
  onTick: (upToHere: boolean) => void;
  onRestore: () => void;
  onDelete: () => void;
};

export function ArchivedMemoryRow({
  memory,
  isTicked,
  isBusy,
  onTick,
  onRestore,
  onDelete,
}: ArchivedMemoryRowProps) {
  const text = readEntryText(memory);
  const { label, color } = describeReason(memory.reason);
  const family = memorySourceLabel({ type: memory.type, tags: memory.tags });
  const conversation = tagValue(memory.tags, 'title:');
  return (
    <Row
      lead={<TickBox name={text} isTicked={isTicked} onTick={onTick} />}
      title={<ArchivedText id={memory.id} beginning={text} />}
      facts={
        <>
          <TintedBadge color={color}>{label}</TintedBadge>
          <span>{memory.type.replaceAll('_', ' ')}</span>
          {family !== 'other' && <span>{folderDisplayName(family)}</span>}
          {conversation && <span>{conversation}</span>}
          {/* The same words may be there many times: the minute tells them apart. */}
          <RelativeTime time={memory.timestamp} format={formatMoment} />
          <Button
            size="small"
            look="quiet"
            aria-label={`Restore ${text}`}
            disabled={isBusy}
            onClick={onRestore}
          >
            <RotateCcw /> Restore
          </Button>
        </>
      }
      isTicked={isTicked}
      actions={[
        {
          label: 'Delete for good',
          name: `Delete ${text} for good`,
          icon: <Trash2 />,
          isDanger: true,
          disabled: isBusy,
          onSelect: onDelete,
        },
      ]}
    />
  );
}

type TickBoxProps = { name: string; isTicked: boolean; onTick: (upToHere: boolean) => void };

/** With Shift, all since the last tick follow. */
export function TickBox({ name, isTicked, onTick }: TickBoxProps) {
  return (
    <input
      type="checkbox"
      aria-label={`Select ${name}`}
      checked={isTicked}
      readOnly
      onClick={(event) => onTick(event.shiftKey)}
      className="size-4"
    />
  );
}
