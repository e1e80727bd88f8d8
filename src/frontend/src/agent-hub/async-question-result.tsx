import type { ReactNode } from 'react';
import type { AsyncQueryAnswer } from '../../../shared/async-query.js';
import { MarkdownLite } from '../lib/markdown/markdown-lite.js';
import { Notice } from '../lib/ui/notice.js';
import { useAnswer } from '../lib/use-answer.js';

export function AsyncQuestionResult({ queryId }: { queryId: string }) {
  const { data, error } = useAnswer<AsyncQueryAnswer>(
    `/api/async-query/result/${encodeURIComponent(queryId)}`,
  );
  if (error) return <p className="text-bad text-sm">Failed to load result.</p>;
  if (!data) return <p className="text-ink-faint text-sm">Loading result...</p>;
  const isUnderWay = data.results === undefined;
  return (
    <div className="flex flex-col gap-3">
      {/* The list shows only how it begins. */}
      <p className="whitespace-pre-wrap break-words text-ink-soft">{data.question ?? data.message}</p>
      {isUnderWay && <p className="text-ink-faint text-sm">{data.message}</p>}
      {data.error && <Notice tone="bad">{data.error}</Notice>}
      {data.results?.map(({ model, provider, latencyMs, text, error: failure }, index) => (
        <AnswerCard
          // biome-ignore lint/suspicious/noArrayIndexKey: a model may have been asked twice, and answers keep their order
          key={index}
          title={model}
          facts={`${provider} · ${latencyMs}ms`}
        >
          {text && <MarkdownLite text={text} />}
          {(failure || !text) && <p className="text-bad text-sm">{failure ?? 'It has not answered.'}</p>}
        </AnswerCard>
      ))}
      {data.synthesis && (
        <AnswerCard title="Synthesis">
          <MarkdownLite text={data.synthesis} />
        </AnswerCard>
      )}
    </div>
  );
}

function AnswerCard({ title, facts, children }: { title: string; facts?: string; children: ReactNode }) {
  return (
    <section aria-label={title} className="rounded-md border border-line bg-ground px-4 py-3">
      <h3 className="font-medium text-sm">
        {title} {facts && <span className="ml-1 font-normal text-ink-faint text-xs">{facts}</span>}
      </h3>
      <div className="mt-1.5 text-ink-soft">{children}</div>
    </section>
  );
}
