/*
 * Lists the memories and keystones behind one insight, loaded by its id when the component mounts.
 * Both kinds are drawn by Origin, which shortens the text until it is clicked. A memory may also
 * get links to its conversation and to its original post, while a keystone has only its category
 * and text.
 */
import { ArrowUpRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { classNames } from '#lib/ui/class-names.js';
import { formatDay } from '#lib/words/format-times.js';
import { plainMemory } from '#lib/words/readable-memory.js';
import type { InsightProvenance } from '#shared/profile/daily-insight.js';
import { openConversationOf } from '../../explorer/records/open-record.js';
import { useProjects } from '../../projects/project-list.js';

/** What the insight was drawn from, as far as it still exists. */
export function InsightSources({ insightId }: { insightId: string }) {
  // The id is encoded so that a character such as a slash cannot split it into further path
  // segments.
  const { data, error, isLoading } = useAnswer<InsightProvenance>(
    `/api/daily-insight/provenance/${encodeURIComponent(insightId)}`,
  );
  // Both lists are empty while loading and after a failure, so the markup can map over them
  // without checks. The message for an empty result therefore waits for isLoading to end, and then
  // tells a failed request from sources that no longer exist.
  const sources = data?.sources ?? [];
  const keystones = data?.keystones ?? [];
  return (
    <div className="mt-3 flex flex-col gap-3 rounded-md border border-line bg-ground p-4 text-sm">
      {isLoading && <p className="text-ink-faint">Loading sources…</p>}
      {!isLoading && sources.length + keystones.length === 0 && (
        <p className="text-ink-faint">
          {error
            ? `The sources could not be loaded: ${error}`
            : 'No source memories could be resolved — they may have been deleted.'}
        </p>
      )}
      {sources.map(({ id, type, tags, timestamp, permalink, content }) => (
        <Origin
          key={id}
          kind={type || 'memory'}
          detail={readEventDate(tags) ?? (timestamp && formatDay(timestamp))}
          text={plainMemory({ content, tags })}
        >
          <ConversationLink {...{ id, tags, content }} type={type ?? ''} timestamp={timestamp ?? undefined} />
          {permalink && (
            <a
              href={permalink}
              target="_blank"
              rel="noreferrer"
              title="Open the original post on X"
              className="ml-auto flex items-center gap-0.5 text-info hover:underline"
            >
              View post <ArrowUpRight aria-hidden className="size-3.5" />
            </a>
          )}
        </Origin>
      ))}
      {sources.length > 0 && keystones.length > 0 && <hr className="border-line" />}
      {keystones.map(({ id, category, content }) => (
        <Origin key={id} kind="Keystone" detail={category} text={content} />
      ))}
    </div>
  );
}

/** Where what was said on a canvas can be read with what came before and after it. */
function ConversationLink(said: Parameters<typeof openConversationOf>[0]) {
  // This is a component of its own because useProjects is a hook and may not be called inside the
  // map callback above. Until the projects are there, an empty list is searched. Without a
  // function to open the conversation, no button appears.
  const open = openConversationOf(said, useProjects().data ?? []);
  return (
    open && (
      <button
        type="button"
        title="Open where it was said"
        className="ml-auto text-info hover:underline"
        onClick={open}
      >
        Open conversation
      </button>
    )
  );
}

/**
 * A detail that is null or empty is left out together with its dot.
 */
type OriginProps = { kind: string; detail: string | null; text: string; children?: ReactNode };

function Origin({ kind, detail, text, children }: OriginProps) {
  // Each origin remembers for itself whether it is unfolded, so opening one leaves the others at
  // three lines.
  const [isWhole, setIsWhole] = useState(false);
  // The children stand in the line above the text and not inside its button, because links and
  // buttons may not be nested in a button. Underscores in the kind become spaces, so
  // 'chat_message' reads "chat message", in capitals through the style.
  return (
    <div>
      <p className="flex gap-1 text-ink-faint text-xs">
        <span className="uppercase">{kind.replaceAll('_', ' ')}</span>
        {detail && <span>· {detail}</span>}
        {children}
      </p>
      <button
        type="button"
        aria-expanded={isWhole}
        title={isWhole ? undefined : 'Read all of it'}
        onClick={() => setIsWhole(!isWhole)}
        className={classNames(
          'mt-0.5 break-words text-left text-ink-soft hover:text-ink',
          isWhole ? 'whitespace-pre-wrap' : 'line-clamp-3',
        )}
      >
        {text}
      </button>
    </div>
  );
}

/** An event of the timeline took place at another time than it was written down. */
function readEventDate(tags: string[]): string | undefined {
  // Takes the first matching tag: 'timeline-date:2021-05-04' gives '2021-05-04'. Without such a
  // tag the result is undefined, and the caller falls back to the day of the timestamp.
  return tags.find((tag) => tag.startsWith('timeline-date:'))?.replace('timeline-date:', '');
}
