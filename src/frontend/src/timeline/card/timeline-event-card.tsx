/*
 * Shows one chosen item of the timeline, an event or a keystone, with its date, its text and a bar
 * for confidence or importance. Events also list their sources and get a footer with the actions
 * to edit, promote and delete, which the card passes through untouched. The card holds no state:
 * the caller decides what is shown and reacts to the callbacks. Besides the close button, the
 * Escape key closes it, by way of a listener on the window.
 */
import { ExternalLink, Pencil, Star, Trash2, X } from 'lucide-react';
import { useEffect } from 'react';
import { Badge } from '#lib/ui/badge.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { Dot } from '#lib/ui/dot.js';
import { hostnameOf } from '#lib/words/web-address.js';
import type { TimelineEvent, TimelineKeystone } from '#shared/profile/timeline.js';
import { formatEventDate } from '../event-date.js';
import { ShareBar } from './share-bar.js';
import { TimelineSourcePreview } from './timeline-source-preview.js';

/**
 * The card changes nothing itself: each of these gets the whole event, and the caller does the
 * work.
 */
type EventActions = {
  onEdit: (event: TimelineEvent) => void;
  onDelete: (event: TimelineEvent) => void;
  onPromote: (event: TimelineEvent) => void;
};

type TimelineEventCardProps = EventActions & {
  /**
   * Wins over the keystone for heading, date and text if both are given. A confidence of 1 shows
   * no bar, while 0.85 shows one of 85%.
   */
  event?: TimelineEvent;
  keystone?: TimelineKeystone;
  onClose: () => void;
};

/** All that is known of what the user has chosen on the timeline. */
export function TimelineEventCard({ event, keystone, onClose, ...actions }: TimelineEventCardProps) {
  // Stands before the early return because hooks must run in the same order at each render. The
  // key is therefore listened for even while there is no item to show.
  useEscape(onClose);
  const item = event ?? keystone;
  if (!item) return null;
  const kind = event ? 'Timeline Event' : 'Keystone';
  return (
    <section
      aria-label={kind}
      className="pointer-events-auto flex max-h-full min-h-0 select-none flex-col rounded-lg border border-line-strong bg-panel shadow-float transition-[opacity,translate] duration-[220ms] starting:-translate-y-2 starting:opacity-0"
    >
      <header className="flex items-center gap-2 px-5 pt-4 text-ink-faint text-sm">
        <Dot tone="sun" />
        <span>{kind}</span>
        <span aria-hidden>·</span>
        <span className="text-ink-soft">{formatEventDate(item.eventDate, item.eventPrecision)}</span>
        {item.eventPrecision && <Badge>{item.eventPrecision}</Badge>}
        {event?.keystoneId && (
          <Badge tone="sun">
            <Star aria-hidden className="size-3" /> Promoted
          </Badge>
        )}
        <IconButton label="Close" size="small" className="ml-auto" onClick={onClose}>
          <X />
        </IconButton>
      </header>
      <div className="flex min-h-0 flex-col gap-4 overflow-y-auto px-5 pt-2 pb-5">
        <p className="whitespace-pre-wrap break-words text-lg">{item.content}</p>
        {event && event.eventConfidence < 1 && <ShareBar label="Confidence" share={event.eventConfidence} />}
        {keystone && (
          <ShareBar label="Importance" share={keystone.importance}>
            {keystone.category && (
              <span className="capitalize">
                <Badge>{keystone.category}</Badge>
              </span>
            )}
          </ShareBar>
        )}
        {event && event.sources.length > 0 && (
          <section aria-label="Sources">
            <h3 className="mb-2 font-medium text-ink-faint text-xs uppercase tracking-wide">Sources</h3>
            <ul className="flex max-h-[40vh] flex-col gap-1.5 overflow-y-auto">
              {event.sources.map((source, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: sources have no name of their own, and never change place
                <TimelineSourcePreview key={index} source={source} />
              ))}
            </ul>
          </section>
        )}
      </div>
      {event && <EventFooter event={event} {...actions} />}
    </section>
  );
}

/**
 * Keystones get no footer, as these actions need an event. An event with a keystoneId is promoted
 * already: it carries the badge in the header and loses the button here.
 */
function EventFooter({ event, onEdit, onDelete, onPromote }: EventActions & { event: TimelineEvent }) {
  const { referenceUrl, keystoneId } = event;
  return (
    <footer className="flex items-center gap-2 border-line border-t px-5 py-3">
      <div className="flex min-w-0 flex-1">
        {referenceUrl && (
          <a
            href={referenceUrl}
            title={referenceUrl}
            target="_blank"
            rel="noopener noreferrer"
            className="flex min-w-0 items-center gap-1.5 text-info text-sm hover:underline"
          >
            <ExternalLink aria-hidden className="size-4 shrink-0" />
            <span className="truncate">{hostnameOf(referenceUrl)}</span>
          </a>
        )}
      </div>
      <Button size="small" onClick={() => onEdit(event)}>
        <Pencil /> Edit
      </Button>
      {!keystoneId && (
        <Button
          size="small"
          title="Promote to keystone: a fact about you that all models are told"
          onClick={() => onPromote(event)}
        >
          <Star /> Promote
        </Button>
      )}
      <IconButton label="Delete" size="small" className="hover:text-bad" onClick={() => onDelete(event)}>
        <Trash2 />
      </IconButton>
    </footer>
  );
}

/** Dialogs and panels above the card take the key first, and say so. */
function useEscape(onClose: () => void): void {
  useEffect(() => {
    // The window comes last as a key press bubbles up, so handlers on elements inside the page
    // have run by now. One that called preventDefault has used the key for itself, and the card
    // stays open.
    const close = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !event.defaultPrevented) onClose();
    };
    window.addEventListener('keydown', close);
    // The same function must be handed over as was added, or the old listener would remain. A
    // caller that passes a new onClose at each render has the listener exchanged each time.
    return () => window.removeEventListener('keydown', close);
  }, [onClose]);
}
