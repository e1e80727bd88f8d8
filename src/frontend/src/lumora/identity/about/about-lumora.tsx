/*
 * Lays out who Lumora is: her latest thought, the keystones she holds and some insights, with the
 * sphere and the numbers beside them. It all comes from the one `identity` that the caller passes
 * in, and this code keeps no state of its own. The buttons lead on through `onOpen`, which takes
 * the tab to show; the grid of numbers gets the same callback.
 */
import type { ReactNode } from 'react';
import { Button } from '#lib/ui/button.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { formatDay } from '#lib/words/format-times.js';
import type { IdentityItem } from '#shared/lumora/lumora-identity.js';
import { toPreview } from '#shared/markdown/plain-text.js';
import { type IdentityTab, isActive } from '../identity-tabs.js';
import type { Identity } from '../load-identity.js';
import { describeAuthor } from '../notes/describe-note.js';
import { IdentitySphere } from '../sphere/identity-sphere.js';
import { IdentityStatsGrid } from '../stats/identity-stats-grid.js';

/**
 * Also the limit for the button: four held keystones are all on the page and need none, while five
 * show four and a button `All 5`.
 */
const SHOWN_KEYSTONES = 4;
/**
 * Cuts only the list. The button beside it appears with the first insight, however few there are.
 */
const SHOWN_INSIGHTS = 2;

type AboutLumoraProps = { identity: Identity; onOpen: (tab: IdentityTab) => void };

/** Who Lumora is by now, in her own words, and what they rest on. */
export function AboutLumora({ identity, onOpen }: AboutLumoraProps) {
  const { stats, timeline, keystones, insights, sphere } = identity;
  // A convergence goes before other notes, even if it stands further down: of self-note,
  // convergence, self-note the second is taken. Without one the first item is shown, and an empty
  // timeline gives `undefined`, which leads to the notice that there is no data yet.
  const latest = timeline.items.find(({ type }) => type === 'convergence') ?? timeline.items[0];
  // Being approved is not enough: keystones that are no longer active are dropped before anything
  // is counted, so the number on the button fits what she holds.
  const held = keystones.approved.filter(({ status }) => isActive(status));
  // The button for insights takes its number from `total`, not from the length of the list at
  // hand. In a narrow container the grid is a single column, and the sphere and numbers come after
  // the text.
  return (
    <div className="grid grid-cols-1 items-start gap-x-12 gap-y-8 pt-2 @4xl:grid-cols-[minmax(0,1fr)_22rem]">
      <div className="flex max-w-3xl flex-col gap-9">
        {latest ? (
          <LatestThought item={latest} />
        ) : (
          <p className="text-ink-soft">
            No identity data yet. Self-notes are generated during the Dream Cycle (nightly).
          </p>
        )}
        {held.length > 0 && (
          <Part
            title="What she holds true"
            more={held.length > SHOWN_KEYSTONES && `All ${held.length}`}
            onMore={() => onOpen('keystones')}
          >
            <ul className="flex flex-col gap-2.5">
              {held.slice(0, SHOWN_KEYSTONES).map(({ id, content }) => (
                <li key={id} className="border-sun/60 border-l-2 pl-3.5">
                  {content}
                </li>
              ))}
            </ul>
          </Part>
        )}
        {insights.insights.length > 0 && (
          <Part
            title="What she has said to you lately"
            more={`All ${insights.total}`}
            onMore={() => onOpen('insights')}
          >
            <ul className="flex flex-col gap-3">
              {insights.insights.slice(0, SHOWN_INSIGHTS).map(({ id, content }) => (
                <li key={id} className="text-ink-soft">
                  {toPreview(content)}
                </li>
              ))}
            </ul>
          </Part>
        )}
      </div>
      <aside className="flex flex-col gap-4 @max-4xl:order-last">
        <IdentitySphere data={sphere} size={340} />
        <IdentityStatsGrid stats={stats} keystones={keystones} onOpen={onOpen} />
      </aside>
    </div>
  );
}

/**
 * The text is shown whole and with its line breaks, unlike the insights, which are reduced to a
 * preview.
 */
function LatestThought({ item }: { item: IdentityItem }) {
  // The dot belongs to the time, so an item without a timestamp ends with its author and not with
  // a loose separator.
  return (
    <figure>
      <blockquote className="whitespace-pre-wrap break-words text-pretty text-xl leading-relaxed">
        {item.content}
      </blockquote>
      <figcaption className="mt-2 text-ink-faint text-sm">
        {describeAuthor(item)}
        {item.timestamp && (
          <>
            {' '}
            · <RelativeTime time={item.timestamp} format={formatDay} />
          </>
        )}
      </figcaption>
    </figure>
  );
}

/**
 * `more` may be `false` so that a caller can write its condition in place. No button is drawn
 * then, and `onMore` is not needed.
 */
type PartProps = { title: string; more?: string | false; onMore?: () => void; children: ReactNode };

function Part({ title, more, onMore, children }: PartProps) {
  // The label gives the section a name, which makes it a region that screen readers can jump to.
  return (
    <section aria-label={title}>
      <header className="mb-2.5 flex items-center justify-between gap-4">
        <h2 className="font-semibold text-base">{title}</h2>
        {more && (
          <Button size="small" look="quiet" onClick={onMore}>
            {more}
          </Button>
        )}
      </header>
      {children}
    </section>
  );
}
