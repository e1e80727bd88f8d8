/*
 * Lets the user pick events from a list of dated ones, singly or all at once. The chosen ids
 * belong to the caller: each click builds a new set and hands it to onChange, and the checkboxes
 * follow when that set comes back in. The caller can filter with isDated, which also narrows the
 * type, so the dates can be formatted without checks for null.
 */
import { Button } from '#lib/ui/button.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { EventPrecision, TimelineEvent } from '#shared/profile/timeline.js';
import { formatTimelineShortDate } from '../event-date.js';

type DatedEvent = TimelineEvent & { eventDate: string; eventPrecision: EventPrecision };

/**
 * Both are needed: a date without a precision does not count, nor does an empty date.
 * toEmbedEvents asks for the same two, so an event that passes here is not dropped there.
 */
export function isDated(event: TimelineEvent): event is DatedEvent {
  return Boolean(event.eventDate && event.eventPrecision);
}

type EventChoiceProps = {
  events: readonly DatedEvent[];
  /**
   * Meant to hold ids out of events, as its size is shown against their number.
   */
  chosenIds: ReadonlySet<string>;
  onChange: (chosenIds: ReadonlySet<string>) => void;
};

/** Which events others may see. */
export function EventChoice({ events, chosenIds, onChange }: EventChoiceProps) {
  const toggle = (id: string, isChosen: boolean) => {
    // Changes a copy, since the caller's set is read-only here and React state takes the same set
    // for no change.
    const changed = new Set(chosenIds);
    if (isChosen) changed.add(id);
    else changed.delete(id);
    onChange(changed);
  };
  return (
    <section aria-label="Events" className="flex min-w-0 flex-col gap-2">
      <div className="flex flex-wrap items-center gap-1">
        <p className="mr-auto text-ink-soft text-sm">
          {chosenIds.size} of {events.length} selected
        </p>
        <Button size="small" look="quiet" onClick={() => onChange(new Set(events.map(({ id }) => id)))}>
          Select all
        </Button>
        <Button size="small" look="quiet" onClick={() => onChange(new Set())}>
          Deselect all
        </Button>
      </div>
      {events.length === 0 ? (
        <p className="rounded-md border border-line border-dashed px-4 py-8 text-center text-ink-faint text-sm">
          No dated events to export yet.
        </p>
      ) : (
        <ul className="max-h-[60vh] divide-y divide-line overflow-y-auto rounded-md border border-line bg-ground">
          {events.map(({ id, content, eventDate, eventPrecision, tags, isPrivate }) => (
            <li key={id} className="px-3 py-2">
              <Checkbox
                label={<span className="line-clamp-2 break-words">{content || '(untitled event)'}</span>}
                hint={
                  <span title={tags.join(', ')} className="line-clamp-1 break-all">
                    {joinFacts(
                      formatTimelineShortDate(eventDate, eventPrecision),
                      isPrivate && 'kept from other programs',
                      tags.join(', '),
                    )}
                  </span>
                }
                isChecked={chosenIds.has(id)}
                onChange={(isChosen) => toggle(id, isChosen)}
              />
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
