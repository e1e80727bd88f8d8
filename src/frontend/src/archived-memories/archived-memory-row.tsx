import { RotateCcw, Trash2 } from 'lucide-react';
import { Button, IconButton } from '#lib/ui/button.js';
import { Row } from '#lib/ui/list/row.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { TintedBadge } from '#lib/ui/tinted-badge.js';
import { formatMoment } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { ArchivedMemory } from '#shared/memory/archived-memories.js';
import { nameConversation } from '#shared/memory/conversation-title.js';
import { describeReason } from './archive-reasons.js';
import { ArchivedText } from './archived-text.js';
import { readBeginning } from './entry-text.js';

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
  const beginning = readBeginning(memory);
  const { name } = beginning;
  const { label, color, why } = describeReason(memory.reason);
  const conversation = nameConversation(memory.title ?? '');
  return (
    <Row
      lead={<TickBox name={name} isTicked={isTicked} onTick={onTick} />}
      title={
        <div className="flex items-start gap-4">
          <div className="min-w-0 flex-1">
            <ArchivedText id={memory.id} beginning={beginning} />
          </div>
          <div className="flex shrink-0 items-center gap-1">
            <Button size="small" aria-label={`Restore ${name}`} disabled={isBusy} onClick={onRestore}>
              <RotateCcw /> Restore
            </Button>
            <IconButton
              label="Delete for good"
              aria-label={`Delete ${name} for good`}
              size="small"
              className="hover:text-bad"
              disabled={isBusy}
              onClick={onDelete}
            >
              <Trash2 />
            </IconButton>
          </div>
        </div>
      }
      facts={
        <>
          <TintedBadge color={color}>{label}</TintedBadge>
          <span>
            {joinFacts(why, memory.type.replaceAll('_', ' '), conversation)}
            {' · '}
            {/* The same words may be there many times: the minute tells them apart. */}
            <RelativeTime time={memory.timestamp} format={formatMoment} />
          </span>
        </>
      }
      isTicked={isTicked}
    />
  );
}

type TickBoxProps = { name: string; isTicked: boolean; onTick: (upToHere: boolean) => void };

/** Ticks a row. With Shift, all rows since the last tick follow. */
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
