import { memo, type ReactNode, useEffect } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { useLongList } from '#lib/ui/list/use-long-list.js';
import { useLatest } from '#lib/ui/use-latest.js';
import { isPromotedTwin, type TimelineMarker, type TimelineSelection } from './markers.js';

type EventListProps = {
  /** In the order of time. */
  markers: readonly TimelineMarker[];
  selection: TimelineSelection | null;
  /** Whoever goes to a time in the drawing reads on from there. */
  goal: ListGoal | null;
  onPoint: (marker: TimelineMarker | null) => void;
  onOpen: (marker: TimelineMarker) => void;
};

/** The end of the time that is wanted. Going there once more is another goal. */
export type ListGoal = { until: number };

/** More than fill a few columns stand below each other, so that only those in sight have to exist. */
const MOST_IN_COLUMNS = 200;
/** A year with more goes on in the next column, or one full year would leave the others empty. */
const MOST_TOGETHER = 8;

/** The same life to read, year by year and the latest first. While the drawing moves, nothing changes in it. */
export const EventList = memo(function EventList(props: EventListProps) {
  const { markers, selection, goal, onPoint, onOpen } = props;
  const latestFirst = markers.filter((marker) => !isPromotedTwin(marker, markers)).reverse();
  const draw = (marker: TimelineMarker, when: string) => (
    <EventButton
      marker={marker}
      when={when}
      isOpen={selection?.kind === marker.kind && selection.id === marker.id}
      onPoint={onPoint}
      onOpen={onOpen}
    />
  );
  return (
    <div className="fades-below min-h-0 flex-1 overflow-y-auto border-line border-t">
      {latestFirst.length > MOST_IN_COLUMNS ? (
        <LongList markers={latestFirst} draw={draw} goal={goal} />
      ) : (
        <Columns markers={latestFirst} draw={draw} />
      )}
    </div>
  );
});

type Drawn = {
  markers: readonly TimelineMarker[];
  draw: (marker: TimelineMarker, when: string) => ReactNode;
};

function Columns({ markers, draw }: Drawn) {
  const years = [...new Set(markers.map(yearOf))].map((year) => ({
    year,
    ofYear: markers.filter((marker) => yearOf(marker) === year),
  }));
  return (
    <div className="columns-[22rem] gap-10 px-10 py-5">
      {years.map(({ year, ofYear }) => (
        <section
          key={year}
          aria-label={String(year)}
          className={classNames(
            'relative pb-1.5 pl-12',
            ofYear.length <= MOST_TOGETHER && 'break-inside-avoid',
          )}
        >
          <h2 className={classNames('absolute left-0', YEAR)}>{year}</h2>
          <ul>
            {ofYear.map((marker) => (
              <li key={`${marker.kind} ${marker.id}`} className="break-inside-avoid">
                {draw(marker, withoutYear(marker.when, year))}
              </li>
            ))}
          </ul>
        </section>
      ))}
    </div>
  );
}

function LongList({ markers, draw, goal }: Drawn & Pick<EventListProps, 'goal'>) {
  const rows = markers.map((marker, place) => {
    const year = yearOf(marker);
    const isFirst = place === 0 || yearOf(markers[place - 1]!) !== year;
    return (
      <li key={`${marker.kind} ${marker.id}`} className="flex gap-3">
        <span className={YEAR}>{isFirst && year}</span>
        <div className="min-w-0 max-w-3xl flex-1">{draw(marker, marker.when)}</div>
      </li>
    );
  });
  const { list, start, end, style, scrollTo } = useLongList(rows);
  const latestMarkers = useLatest(markers);
  useEffect(() => {
    if (goal) scrollTo(latestMarkers.current.findIndex(({ time }) => time < goal.until));
  }, [goal, scrollTo]);
  return (
    <div className="px-10 py-5">
      <ul ref={list} aria-label="Life events, the latest first" style={style}>
        {rows.slice(start, end)}
      </ul>
    </div>
  );
}

const YEAR = 'w-9 shrink-0 pt-1 font-semibold text-ink-faint text-sm tabular-nums';

type EventButtonProps = Pick<EventListProps, 'onPoint' | 'onOpen'> & {
  marker: TimelineMarker;
  when: string;
  isOpen: boolean;
};

function EventButton({ marker, when, isOpen, onPoint, onOpen }: EventButtonProps) {
  return (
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
      <span aria-hidden style={{ background: marker.color }} className="size-2 shrink-0 rounded-full" />
      <span className="min-w-0 flex-1 break-words">{marker.content}</span>
      <span className="shrink-0 text-ink-faint text-xs">{when}</span>
    </button>
  );
}

function yearOf({ time }: TimelineMarker): number {
  return new Date(time).getUTCFullYear();
}

/** The heading tells it, which is always near in a short list. */
function withoutYear(when: string, year: number): string {
  return when.replace(new RegExp(`(?:^|,? )${year}$`), '');
}
