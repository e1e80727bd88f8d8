import { ArrowUpRight } from 'lucide-react';
import type { ReactNode } from 'react';
import type { InsightProvenance } from '../../../../shared/daily-insight.js';
import { formatDay } from '../../lib/format-times.js';
import { useAnswer } from '../../lib/use-answer.js';

/** What the insight was drawn from, as far as it still exists. */
export function InsightSources({ insightId }: { insightId: string }) {
  const { data, error, isLoading } = useAnswer<InsightProvenance>(
    `/api/daily-insight/provenance/${encodeURIComponent(insightId)}`,
  );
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
          text={content}
        >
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

type OriginProps = { kind: string; detail: string | null; text: string; children?: ReactNode };

function Origin({ kind, detail, text, children }: OriginProps) {
  return (
    <div>
      <p className="flex gap-1 text-ink-faint text-xs">
        <span className="uppercase">{kind.replaceAll('_', ' ')}</span>
        {detail && <span>· {detail}</span>}
        {children}
      </p>
      <p className="mt-0.5 line-clamp-3 break-words text-ink-soft">{text}</p>
    </div>
  );
}

/** An event of the timeline took place at another time than it was written down. */
function readEventDate(tags: string[]): string | undefined {
  return tags.find((tag) => tag.startsWith('timeline-date:'))?.replace('timeline-date:', '');
}
