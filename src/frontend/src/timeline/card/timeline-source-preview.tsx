/*
 * Shows one source of an event as a list row, which unfolds to the source's text if it can be
 * read. The row holds whether it is open; the text is a component of its own that is mounted while
 * the row is open, so a closed row asks the server for nothing. Sources of other kinds keep their
 * icon and label but do not react to a click.
 */
import { ChevronRight } from 'lucide-react';
import { useId, useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { classNames } from '#lib/ui/class-names.js';
import { formatDay } from '#lib/words/format-times.js';
import type { SourceReference, TimelineSource } from '#shared/profile/timeline.js';
import { SourceKindIcon } from '../source-kind-icon.js';
import { isAddedViaChat, timelineSourceLabel } from './source-label.js';

const READABLE_KINDS = ['memory', 'conversation', 'document'];

/** Where an event comes from, which opens where there is something to read. */
export function TimelineSourcePreview({ source }: { source: SourceReference }) {
  const id = useId();
  const [isOpen, setIsOpen] = useState(false);
  // Needs an id, a listed kind, and a conversation that can be named: one with the id tool-added
  // stands for no particular conversation, so there is no text to fetch.
  const isReadable = Boolean(source.id) && READABLE_KINDS.includes(source.kind) && !isAddedViaChat(source);

  return (
    <li className="rounded-md border border-line bg-ground">
      <button
        type="button"
        aria-disabled={!isReadable}
        aria-expanded={isReadable ? isOpen : undefined}
        aria-controls={isReadable ? id : undefined}
        onClick={() => isReadable && setIsOpen(!isOpen)}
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
          <SourceText {...source} />
        </div>
      )}
    </li>
  );
}

function SourceText({ kind, id = '' }: SourceReference) {
  // Both parts are encoded so that a slash within an id stays in its segment: a/b becomes a%2Fb.
  const path = `/api/timeline/source-preview/${encodeURIComponent(kind)}/${encodeURIComponent(id)}`;
  const { data, error } = useAnswer<TimelineSource>(path, { failure: 'source-preview: {status}' });
  // Text that has arrived goes before an error; without either, the request is still under way.
  if (!data) {
    return error ? <p className="text-bad">{error}</p> : <p className="text-ink-faint">Loading…</p>;
  }
  const { type, timestamp, content } = data;
  return (
    <>
      <p className="mb-1 text-ink-faint text-xs uppercase tracking-wide">
        {type || data.kind}
        {timestamp && ` · ${formatDay(timestamp)}`}
      </p>
      <p className="max-h-48 overflow-y-auto whitespace-pre-wrap break-words text-ink-soft">
        {content || '(empty)'}
      </p>
    </>
  );
}
