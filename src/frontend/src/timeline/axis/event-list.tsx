import { memo } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import type { TimelineMarker, TimelineSelection } from './markers.js';

type EventListProps = {
  /** In the order of time. */
  markers: readonly TimelineMarker[];
  selection: TimelineSelection | null;
  onPoint: (marker: TimelineMarker | null) => void;
  onOpen: (marker: TimelineMarker) => void;
};

/** The same life to read, year by year and the latest first. While the drawing moves, nothing changes in it. */
export const EventList = memo(function EventList({ markers, selection, onPoint, onOpen }: EventListProps) {
  const yearOf = ({ time }: TimelineMarker) => new Date(time).getUTCFullYear();
  const latestFirst = markers.filter((marker) => !isPromotedTwin(marker, markers)).reverse();
  const years = [...new Set(latestFirst.map(yearOf))];
  return (
    <div className="fades-below min-h-0 flex-1 overflow-y-auto border-line border-t">
      <div className="columns-[19rem] gap-10 px-10 py-5">
        {years.map((year) => (
          <section key={year} aria-label={String(year)} className="flex break-inside-avoid gap-3 pb-1.5">
            <h2 className="w-9 shrink-0 pt-1 font-semibold text-ink-faint text-sm tabular-nums">{year}</h2>
            <ul className="min-w-0 flex-1">
              {latestFirst
                .filter((marker) => yearOf(marker) === year)
                .map((marker) => {
                  const { kind, id, content, when, color } = marker;
                  const isOpen = selection?.kind === kind && selection.id === id;
                  return (
                    <li key={`${kind} ${id}`}>
                      <button
                        type="button"
                        aria-current={isOpen || undefined}
                        onPointerEnter={() => onPoint(marker)}
                        onPointerLeave={() => onPoint(null)}
                        onClick={() => onOpen(marker)}
                        className={classNames(
                          'flex w-full items-baseline gap-2.5 rounded-md px-2 py-1 text-left hover:bg-raised',
                          isOpen && 'bg-raised',
                        )}
                      >
                        <span
                          aria-hidden
                          style={{ background: color }}
                          className="size-2 shrink-0 rounded-full"
                        />
                        <span className="min-w-0 flex-1 break-words">{content}</span>
                        <span className="shrink-0 text-ink-faint text-xs">{withoutYear(when, year)}</span>
                      </button>
                    </li>
                  );
                })}
            </ul>
          </section>
        ))}
      </div>
    </div>
  );
});

/** A keystone that was made of an event tells nothing new beside it. */
function isPromotedTwin(
  { kind, content, when }: TimelineMarker,
  markers: readonly TimelineMarker[],
): boolean {
  const isTwin = (other: TimelineMarker) =>
    other.kind === 'event' && other.content === content && other.when === when;
  return kind === 'keystone' && markers.some(isTwin);
}

/** The heading tells it. */
function withoutYear(when: string, year: number): string {
  return when.replace(new RegExp(`,? ?${year}$`), '');
}
