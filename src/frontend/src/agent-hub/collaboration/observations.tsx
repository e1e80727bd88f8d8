/*
 * Lists the observations of a profile, at first only the last ten, with a button that switches
 * between these and the whole list. Each row passes the untouched `item` to `ForgetButton`, since
 * the note shown may be a text made from it. The list keeps the order it came in and is not sorted
 * by time.
 */
import { useState } from 'react';
import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { formatRelative } from '../format-relative.js';
import { ForgetButton } from './forget-button.js';
import type { ShownObservation } from './read-profile.js';

/**
 * Also the limit above which the switch appears. With 14 observations, `slice(-10)` shows the 5th
 * to the 14th and the button reads "Show all 14"; with 10 or fewer all are shown and there is no
 * button.
 */
const RECENT_COUNT = 10;

export function Observations({
  observations,
  profileId,
}: {
  observations: ShownObservation[];
  profileId: string;
}) {
  const [isWhole, setIsWhole] = useState(false);
  const { length } = observations;
  return (
    <section aria-label="Observations">
      <h2 className="font-semibold text-base">Observations ({length})</h2>
      <p className="mb-2 text-ink-faint text-sm">
        {length === 0 ? 'No observations recorded yet.' : 'What they have noticed'}
      </p>
      <ul className="divide-y divide-line">
        {(isWhole ? observations : observations.slice(-RECENT_COUNT)).map(
          ({ timestamp, category, note, item }, index) => (
            <li
              // biome-ignore lint/suspicious/noArrayIndexKey: they have no names, and two may say the same
              key={index}
              className="group/row flex items-start gap-3 py-2"
            >
              <p className="min-w-0 flex-1 break-words">{note}</p>
              {category && <Badge>{category}</Badge>}
              <span className="shrink-0 text-ink-faint text-xs leading-[22px]">
                <RelativeTime time={timestamp} format={formatRelative} />
              </span>
              <ForgetButton what={note} part="observations" item={item} profileId={profileId} />
            </li>
          ),
        )}
      </ul>
      {length > RECENT_COUNT && (
        <Button look="quiet" size="small" className="-ml-2.5" onClick={() => setIsWhole(!isWhole)}>
          {isWhole ? 'Show recent only' : `Show all ${length}`}
        </Button>
      )}
    </section>
  );
}
