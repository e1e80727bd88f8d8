import { MessagesSquare, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { AsyncQueryList, AsyncQueryStatus } from '../../../shared/async-query.js';
import { ownValue } from '../../../shared/unknown-values.js';
import { sendJson } from '../lib/api.js';
import { Badge, type BadgeTone } from '../lib/ui/badge.js';
import { IconButton } from '../lib/ui/button.js';
import { FoldingRow } from '../lib/ui/list/folding-row.js';
import { RowList } from '../lib/ui/list/row-list.js';
import { RefreshButton } from '../lib/ui/refresh-button.js';
import { RelativeTime } from '../lib/ui/relative-time.js';
import { EmptyState, ErrorState, LoadingState } from '../lib/ui/states.js';
import { reloadAnswers, setAnswer, useAnswer } from '../lib/use-answer.js';
import { useAttempts } from '../lib/use-attempts.js';
import { AsyncQuestionResult } from './async-question-result.js';
import { formatRelative } from './format-relative.js';

const LIST_PATH = '/api/async-query/list';

const TONES: Record<AsyncQueryStatus, BadgeTone> = {
  queued: 'neutral',
  running: 'info',
  complete: 'good',
  error: 'bad',
};

/** What agents have asked several models at once. */
export function AsyncQuestionsTab() {
  const [openId, setOpenId] = useState<string | null>(null);
  const { data, error, isLoading, reload } = useAnswer<AsyncQueryList>(LIST_PATH, {
    failure: 'The questions could not be loaded',
  });
  const { attempt, isRunning } = useAttempts();
  const queries = data?.queries ?? [];

  const remove = async (queryId: string) => {
    await sendJson('DELETE', `/api/async-query/${encodeURIComponent(queryId)}`);
    setAnswer<AsyncQueryList>(
      LIST_PATH,
      (known) => known && { ...known, queries: known.queries.filter((query) => query.queryId !== queryId) },
    );
  };

  return (
    <div className="flex flex-col gap-3">
      <div className="flex items-center justify-between">
        <p className="text-ink-faint text-sm">{queries.length} queries</p>
        {/* With what is open in the list. */}
        <RefreshButton isLoading={isLoading} onClick={() => reloadAnswers('/api/async-query/')} />
      </div>
      {error && <ErrorState message={error} onRetry={reload} />}
      {isLoading && <LoadingState label="Loading..." />}
      {data && !error && queries.length === 0 && (
        <EmptyState
          icon={<MessagesSquare />}
          title="No async queries."
          hint="Agents post questions to multiple AI models simultaneously and retrieve results later."
        />
      )}
      {queries.length > 0 && (
        <RowList label="Questions">
          {queries.map(({ queryId, status, message, targetModels, createdAt }) => (
            <FoldingRow
              key={queryId}
              isOpen={queryId === openId}
              onToggle={() => setOpenId(queryId === openId ? null : queryId)}
              actions={
                <IconButton
                  label="Delete query"
                  size="small"
                  disabled={isRunning(queryId)}
                  onClick={() => attempt('The question was not deleted', () => remove(queryId), queryId)}
                >
                  <Trash2 />
                </IconButton>
              }
              summary={
                <span className="min-w-0 flex-1">
                  <span className="line-clamp-2 break-words">{message}</span>
                  <span className="mt-1 flex flex-wrap items-center gap-x-2 text-ink-faint text-xs">
                    <Badge tone={ownValue(TONES, status)}>{status}</Badge>
                    <RelativeTime time={createdAt} format={formatRelative} />
                    <span className="min-w-0 break-words">{targetModels.join(', ')}</span>
                  </span>
                </span>
              }
            >
              <AsyncQuestionResult queryId={queryId} />
            </FoldingRow>
          ))}
        </RowList>
      )}
    </div>
  );
}
