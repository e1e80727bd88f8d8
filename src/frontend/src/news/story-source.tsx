/*
 * Renders one source of a story as a list item: its link, its day, and a button that first fetches
 * a deeper read and afterwards folds it in and out. `useDeepRead` holds all the state and decides
 * what a click does, while the code here picks the words and the parts to show. A failed read puts
 * its reason below the link, with a way to add a key where that is what is missing.
 */
import { ChevronDown } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { WebLink } from '#lib/ui/web-link.js';
import { formatDay } from '#lib/words/format-times.js';
import { hostnameOf } from '#lib/words/web-address.js';
import type { NewsDeepRead, NewsSource } from '#shared/news/news.js';
import { AddSearchKey } from './add-search-key.js';
import { useDeepRead } from './use-deep-read.js';

/** An article, and what the assistant has read in it. */
export function StorySource({ source, date }: { source: NewsSource; date: string }) {
  const { title, url } = source;
  // The day is left out where this comes back empty.
  const published = formatDay(source.publishedAt);
  const { deepRead, isRead, isOpen, reading, problem, needsKey, toggle } = useDeepRead(date, source);
  // A source may have an empty title. The address then serves as the link's text and in the labels
  // for screen readers.
  const name = title || url;
  // Three states: not read gives "Go deeper", read and open "Hide", read and closed "Show deeper".
  // `aria-expanded` is left off in the first, as there is nothing to unfold yet. A problem is
  // shown only while nothing has been read, so a later success hides it.
  const label = isRead ? (isOpen ? 'Hide' : 'Show deeper') : 'Go deeper';
  return (
    <li>
      <div className="break-words text-ink-faint text-sm">
        <WebLink address={url} className="text-ink-soft hover:underline">
          {name}
        </WebLink>{' '}
        <span className="mr-2">
          ({hostnameOf(url)}) {published && <span title={`Published ${published}`}>· {published}</span>}
        </span>{' '}
        <Button
          size="small"
          look="quiet"
          className="-my-1 -ml-1.5 px-1.5!"
          title={describeButton(isRead, isOpen)}
          aria-label={`${label}: ${name}`}
          aria-expanded={isRead ? isOpen : undefined}
          isBusy={reading.isRunning}
          onClick={toggle}
        >
          {label}
          {!reading.isRunning && (
            <ChevronDown className={classNames('size-3.5! transition-transform', isOpen && 'rotate-180')} />
          )}
        </Button>
        <StopButton errand={reading} label={`Stop reading ${name}`} />
      </div>
      {problem && !isRead && (
        <div role="alert" className="mt-1 flex flex-col items-start gap-1.5 text-sm">
          <p className={needsKey ? undefined : 'text-bad'}>
            {problem}
            {needsKey && '. With one, Lumora can read this page.'}
          </p>
          {needsKey && <AddSearchKey />}
        </div>
      )}
      {deepRead && isOpen && <DeeperRead deepRead={deepRead} />}
    </li>
  );
}

/**
 * The tooltip names the cost only before the first read, since later clicks merely show or hide
 * what is there.
 */
function describeButton(isRead: boolean, isOpen: boolean): string {
  if (isRead) return isOpen ? 'Hide deeper read' : 'Show deeper read';
  return 'Fetch the full article + a Lumora summary of how it connects to your work (~$0.005 in API calls, more with a large model)';
}

/**
 * Both texts keep their line breaks through `whitespace-pre-line`. The connection is optional, and
 * its heading goes with it.
 */
function DeeperRead({ deepRead: { summary, connection } }: { deepRead: NewsDeepRead }) {
  return (
    <section
      aria-label="Deeper read"
      className="my-2 max-w-[75ch] rounded-md border border-line bg-panel px-4 py-3"
    >
      <h3 className="mb-1 font-medium text-ink-faint text-sm">Deeper read</h3>
      <p className="whitespace-pre-line">{summary}</p>
      {connection && (
        <>
          <h3 className="mt-3 mb-1 font-medium text-lumora text-sm">Connection</h3>
          <p className="whitespace-pre-line text-ink-soft">{connection}</p>
        </>
      )}
    </section>
  );
}
