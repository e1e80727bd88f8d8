import type { NewsDeepRead, NewsSource } from '../../../shared/news.js';
import { formatDay } from '../lib/format-times.js';
import { Button } from '../lib/ui/button.js';
import { StopButton } from '../lib/ui/stop-button.js';
import { WebLink } from '../lib/ui/web-link.js';
import { hostnameOf } from '../lib/web-address.js';
import { useDeepRead } from './use-deep-read.js';

/** An article, and what the assistant has read in it. */
export function StorySource({ source, date }: { source: NewsSource; date: string }) {
  const { title, url } = source;
  const published = formatDay(source.publishedAt);
  const { deepRead, isRead, isOpen, reading, toggle } = useDeepRead(date, source);
  return (
    <li>
      <div className="flex items-start gap-3">
        <p className="min-w-0 flex-1 break-words text-sm">
          <WebLink address={url}>{title || url}</WebLink>{' '}
          <span className="text-ink-faint text-xs">
            ({hostnameOf(url)}) {published && <span title={`Published ${published}`}>· {published}</span>}
          </span>
        </p>
        <StopButton errand={reading} label={`Stop reading ${title || url}`} />
        <Button
          size="small"
          look="quiet"
          title={describeButton(isRead, isOpen)}
          aria-expanded={isRead ? isOpen : undefined}
          isBusy={reading.isRunning}
          onClick={toggle}
        >
          {isRead ? (isOpen ? 'Hide' : 'Show deeper') : 'Go deeper'}
        </Button>
      </div>
      {deepRead && isOpen && <DeeperRead deepRead={deepRead} />}
    </li>
  );
}

function describeButton(isRead: boolean, isOpen: boolean): string {
  if (isRead) return isOpen ? 'Hide deeper read' : 'Show deeper read';
  return 'Fetch the full article + a Lumora summary of how it connects to your work (~$0.005 in API calls)';
}

function DeeperRead({ deepRead: { summary, connection } }: { deepRead: NewsDeepRead }) {
  return (
    <section
      aria-label="Deeper read"
      className="mt-2 rounded-md border border-line bg-ground px-4 py-3 text-sm"
    >
      <h3 className="mb-1 font-medium text-ink-faint text-xs uppercase tracking-wide">Deeper read</h3>
      <p className="whitespace-pre-line">{summary}</p>
      {connection && (
        <>
          <h3 className="mt-3 mb-1 font-medium text-ink-faint text-xs uppercase tracking-wide">Connection</h3>
          <p className="whitespace-pre-line">{connection}</p>
        </>
      )}
    </section>
  );
}
