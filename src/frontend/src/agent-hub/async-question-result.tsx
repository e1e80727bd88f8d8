import type { ReactNode } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { useAnswer } from '#lib/server/use-answer.js';
import type { RowAction } from '#lib/ui/list/row-actions.js';
import { Notice } from '#lib/ui/notice.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { formatMoment } from '#lib/words/format-times.js';
import { nameModel } from '#lib/words/model-names.js';
import type { AsyncQueryAnswer } from '#shared/chat/async-query.js';
import { RecordArticle } from './record-article.js';

export function AsyncQuestionResult({ queryId, actions }: { queryId: string; actions: RowAction[] }) {
  const path = `/api/async-query/result/${encodeURIComponent(queryId)}`;
  const { data, error, reload } = useAnswer<AsyncQueryAnswer>(path, {
    failure: 'Failed to load result.',
  });
  const isUnderWay = data !== null && data.results === undefined && !data.error;
  if (!data)
    return error ? (
      <ErrorState message={error} onRetry={reload} />
    ) : (
      <LoadingState label="Loading result..." />
    );

  return (
    // The list shows only how it begins.
    <RecordArticle
      title={data.question ?? data.message}
      facts={data.createdAt && formatMoment(data.createdAt)}
      actions={actions}
    >
      <div className="flex flex-col gap-5">
        {isUnderWay && <LoadingState label="The models are at work…" />}
        {data.error && <Notice tone="bad">{data.error}</Notice>}
        {data.synthesis && (
          <Answer title="Synthesis" isMain>
            <MarkdownLite text={data.synthesis} />
          </Answer>
        )}
        {data.results?.map(({ model, provider, latencyMs, text, error: failure }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a model may have been asked twice, and answers keep their order
          <Answer key={index} title={nameModel(model)} facts={`${provider} · ${latencyMs}ms`}>
            {text && <MarkdownLite text={text} />}
            {(failure || !text) && <p className="text-bad text-sm">{failure ?? 'It has not answered.'}</p>}
          </Answer>
        ))}
      </div>
    </RecordArticle>
  );
}

type AnswerProps = { title: string; facts?: string; isMain?: boolean; children: ReactNode };

function Answer({ title, facts, isMain, children }: AnswerProps) {
  return (
    <section aria-label={title} className={isMain ? 'border-sun border-l-2 pl-4' : undefined}>
      <h3 className="mb-1 font-medium text-sm">
        {title} {facts && <span className="ml-1 font-normal text-ink-faint text-xs">{facts}</span>}
      </h3>
      <div className={isMain ? 'text-lg' : 'text-ink-soft'}>{children}</div>
    </section>
  );
}
