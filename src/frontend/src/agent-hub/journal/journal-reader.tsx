/*
 * Loads one journal entry and shows it as an article, with the model, the moment and the source
 * under the title. The text goes through readJournalBody first, so that a heading that repeats the
 * title is not read twice.
 */
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { useAnswer } from '#lib/server/use-answer.js';
import type { RowAction } from '#lib/ui/list/row-actions.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { formatMoment } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { JournalEntryAnswer } from '#shared/agents/agent-records.js';
import { RecordArticle } from '../record-article.js';
import { readJournalBody } from './journal-body.js';
import { ModelBadge } from './model-badge.js';

type JournalReaderProps = { entryId: string; profileId: string; actions: RowAction[] };

export function JournalReader({ entryId, profileId, actions }: JournalReaderProps) {
  // Both ids are encoded, so that a slash or an ampersand in one cannot change the path or the
  // query.
  const path = `/api/journal/entry/${encodeURIComponent(entryId)}?profileId=${encodeURIComponent(profileId)}`;
  const { data, error, reload } = useAnswer<JournalEntryAnswer>(path);
  // An error takes the screen while there is no entry to show.
  if (!data) return error ? <ErrorState message={error} onRetry={reload} /> : <LoadingState />;

  const { title, modelDisplayName, createdAt, source } = data.entry;
  return (
    <RecordArticle
      title={title}
      facts={
        <span className="flex flex-wrap items-center gap-2">
          <ModelBadge name={modelDisplayName} />
          {joinFacts(formatMoment(createdAt), source)}
        </span>
      }
      actions={actions}
    >
      <MarkdownLite text={readJournalBody(data.entry)} />
    </RecordArticle>
  );
}
