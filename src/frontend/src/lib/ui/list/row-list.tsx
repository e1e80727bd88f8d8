import { Children, type ReactNode, useState } from 'react';
import { createTextFilter } from '#shared/texts/fold-text.js';
import { SearchField } from '../search-field.js';
import { ShowMore } from '../show-more.js';
import { useHeldFocus } from '../use-held-focus.js';
import { useLongList } from './use-long-list.js';

type RowListProps = {
  label: string;
  /** Stands above the rows, such as a `SelectionBar`. */
  bar?: ReactNode;
  /** What each row says, by which the user finds it once there are many. */
  texts?: readonly string[];
  /** What it begins with in its search field. */
  wanted?: string;
  /** So many rows are there at first, for lists that have something below them. */
  shownAtOnce?: number;
  children: ReactNode;
};

/** From so many rows on, looking for one takes longer than typing a word of it. */
const MANY = 20;

/** Items that are read and worked on where they stand. Each child is a `Row`; of many, only those in sight exist. */
export function RowList({
  label,
  bar,
  texts = [],
  wanted = '',
  shownAtOnce = Number.POSITIVE_INFINITY,
  children,
}: RowListProps) {
  const [query, setQuery] = useState(wanted);
  const [limit, setLimit] = useState(shownAtOnce);
  const all = Children.toArray(children);
  const isMeant = createTextFilter(query);
  const found = query ? all.filter((_row, index) => isMeant(texts[index])) : all;
  const rows = found.slice(0, limit);
  const { list, start, end, style } = useLongList(rows);
  // Also where no screen is around the list, as in a dialog.
  useHeldFocus(list);
  return (
    <>
      <div className="overflow-hidden rounded-lg border border-line bg-panel">
        {(texts.length >= MANY || query) && (
          <div className="flex items-center border-line border-b px-3 py-2">
            <SearchField
              label={`Search ${label.toLowerCase()}`}
              isSmall
              value={query}
              onChange={setQuery}
              className="flex-1"
            />
            <span role="status" className="not-empty:ml-3 text-ink-faint text-xs tabular-nums">
              {query && `${found.length.toLocaleString()} of ${all.length.toLocaleString()}`}
            </span>
          </div>
        )}
        {bar}
        <ul
          ref={list}
          aria-label={label}
          data-rows
          style={style}
          className="divide-y divide-line outline-none"
        >
          {rows.slice(start, end)}
        </ul>
      </div>
      <ShowMore shown={rows.length} total={found.length} onMore={() => setLimit(limit + shownAtOnce)} />
    </>
  );
}
