import type { JournalEntryAnswer } from '../../../../shared/agent-records.js';
import { formatMoment } from '../../lib/format-times.js';
import { MarkdownLite } from '../../lib/markdown/markdown-lite.js';
import { ErrorState, LoadingState } from '../../lib/ui/states.js';
import { useAnswer } from '../../lib/use-answer.js';
import { readJournalBody } from './journal-body.js';
import { ModelBadge } from './model-badge.js';

export function JournalReader({ entryId, profileId }: { entryId: string; profileId: string }) {
  const path = `/api/journal/entry/${encodeURIComponent(entryId)}?profileId=${encodeURIComponent(profileId)}`;
  const { data, error, reload } = useAnswer<JournalEntryAnswer>(path);
  if (!data) return error ? <ErrorState message={error} onRetry={reload} /> : <LoadingState />;

  const { title, modelDisplayName, createdAt, source } = data.entry;
  const written = formatMoment(createdAt);
  return (
    <article className="max-w-3xl px-6 py-5">
      <header className="mb-4">
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <h2 className="min-w-0 break-words font-semibold text-lg">{title}</h2>
          <ModelBadge name={modelDisplayName} />
        </div>
        <p className="mt-1 text-ink-faint text-sm">{[written, source].filter(Boolean).join(' · ')}</p>
      </header>
      <MarkdownLite text={readJournalBody(data.entry)} />
    </article>
  );
}
