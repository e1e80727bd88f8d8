import { ChevronRight } from 'lucide-react';
import { useId, useState } from 'react';
import type { SourceReference } from '../../../../shared/timeline.js';
import { classNames } from '../../lib/class-names.js';
import { SourceKindIcon } from '../source-kind-icon.js';
import { isAddedViaChat, timelineSourceLabel } from './source-label.js';
import { useSourcePreview } from './use-source-preview.js';

const READABLE_KINDS = ['memory', 'conversation', 'document'];

/** Where an event comes from, which opens where there is something to read. */
export function TimelineSourcePreview({ source }: { source: SourceReference }) {
  const id = useId();
  const [isOpen, setIsOpen] = useState(false);
  const { preview, load } = useSourcePreview(source);
  const isReadable = Boolean(source.id) && READABLE_KINDS.includes(source.kind) && !isAddedViaChat(source);
  const toggle = () => {
    if (!isReadable) return;
    if (!isOpen) void load();
    setIsOpen(!isOpen);
  };

  return (
    <li className="rounded-md border border-line bg-ground">
      <button
        type="button"
        aria-disabled={!isReadable}
        aria-expanded={isReadable ? isOpen : undefined}
        aria-controls={isReadable ? id : undefined}
        onClick={toggle}
        className="flex w-full items-center gap-2 rounded-md px-3 py-1.5 text-left text-ink-soft text-sm aria-disabled:cursor-default"
      >
        <SourceKindIcon kind={source.kind} />
        <span className="min-w-0 flex-1 truncate">{timelineSourceLabel(source)}</span>
        {isReadable && (
          <ChevronRight
            aria-hidden
            className={classNames(
              'size-4 shrink-0 text-ink-faint transition-transform',
              isOpen && 'rotate-90',
            )}
          />
        )}
      </button>
      {isOpen && (
        <div id={id} className="border-line border-t px-3 py-2 text-sm">
          <SourceText preview={preview} />
        </div>
      )}
    </li>
  );
}

function SourceText({ preview }: { preview: ReturnType<typeof useSourcePreview>['preview'] }) {
  if ('state' in preview) {
    if (preview.state === 'failed') return <p className="text-bad">{preview.error}</p>;
    return <p className="text-ink-faint">Loading…</p>;
  }
  const { type, kind, timestamp, content } = preview;
  return (
    <>
      <p className="mb-1 text-ink-faint text-xs uppercase tracking-wide">
        {type || kind}
        {timestamp && ` · ${new Date(timestamp).toLocaleDateString()}`}
      </p>
      <p className="max-h-48 overflow-y-auto whitespace-pre-wrap break-words text-ink-soft">
        {content || '(empty)'}
      </p>
    </>
  );
}
