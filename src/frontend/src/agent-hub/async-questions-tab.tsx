import { MessagesSquare, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers, setAnswer, useAnswer } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { Badge, type BadgeTone } from '#lib/ui/badge.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { countOf } from '#lib/words/count-of.js';
import type { AsyncQueryList, AsyncQueryStatus } from '#shared/chat/async-query.js';
import { mapFamilies } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { AsyncQuestionResult } from './async-question-result.js';
import { formatRelative } from './format-relative.js';
import { RecordCount } from './record-count.js';
import { RecordReader } from './record-reader.js';

const LIST_PATH = '/api/async-query/list';
/** While models are at work. */
const LOOK_AGAIN_MS = 3000;

const TONES: Record<AsyncQueryStatus, BadgeTone> = {
  queued: 'neutral',
  running: 'info',
  complete: 'good',
  error: 'bad',
};

const MODELS: Record<string, string> = mapFamilies(({ family }) => family);

/** What agents have asked several models at once. */
export function AsyncQuestionsTab() {
  const [isWaiting, setIsWaiting] = useState(false);
  const { data, error, isLoading, reload } = useAnswer<AsyncQueryList>(LIST_PATH, {
    failure: 'The questions could not be loaded',
    everyMs: isWaiting ? LOOK_AGAIN_MS : undefined,
  });
  const isAnyUnderWay = data?.queries.some(isUnderWay) ?? false;
  if (isAnyUnderWay !== isWaiting) setIsWaiting(isAnyUnderWay);
  if (!data) return error ? <ErrorState message={error} onRetry={reload} /> : <LoadingState />;
  if (data.queries.length === 0) {
    return (
      <EmptyState
        icon={<MessagesSquare />}
        title="No async queries."
        hint="What other AI programs ask several models at once will stand here, with the answers side by side. Agents post questions to multiple AI models simultaneously and retrieve results later."
      />
    );
  }

  const remove = (queryId: string) =>
    attempt('The question was not deleted', async () => {
      await sendJson('DELETE', `/api/async-query/${encodeURIComponent(queryId)}`);
      setAnswer<AsyncQueryList>(
        LIST_PATH,
        (known) => known && { ...known, queries: known.queries.filter((query) => query.queryId !== queryId) },
      );
    });
  const actionsOf = (queryId: string) => [
    { label: 'Delete query', icon: <Trash2 />, isDanger: true, onSelect: () => void remove(queryId) },
  ];

  return (
    <RecordReader
      name="agent-questions"
      label="Questions"
      items={data.queries}
      itemKey={({ queryId }) => queryId}
      above={
        <RecordCount
          text={
            data.total > data.count
              ? `The latest ${data.count} of ${data.total} queries. They are kept for a week.`
              : countOf(data.queries.length, 'query', 'queries')
          }
          isLoading={isLoading}
          onRefresh={() => reloadAnswers('/api/async-query/')}
        />
      }
      row={({ queryId, status, message, targetModels, createdAt }) => ({
        title: message,
        detail: (
          <span className="mt-1 flex flex-wrap items-center gap-2">
            <Badge tone={ownValue(TONES, status)}>{status}</Badge>
            {targetModels.map((name) => ownValue(MODELS, name) ?? name).join(', ')}
          </span>
        ),
        meta: <RelativeTime time={createdAt} format={formatRelative} />,
        actions: actionsOf(queryId),
      })}
      error={error}
      onRetry={reload}
    >
      {(query) => (
        // Once it is answered, it is read anew.
        <AsyncQuestionResult
          key={`${query.queryId} ${query.status}`}
          queryId={query.queryId}
          actions={actionsOf(query.queryId)}
        />
      )}
    </RecordReader>
  );
}

function isUnderWay({ status }: AsyncQueryList['queries'][number]): boolean {
  return status === 'queued' || status === 'running';
}
