import { ClipboardList } from 'lucide-react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { Badge } from '#lib/ui/badge.js';
import { classNames } from '#lib/ui/class-names.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { formatListTime } from '#lib/words/format-times.js';
import { listOf } from '#shared/values/unknown-values.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { Fold } from '../../kit/fold.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeShell } from '../../kit/node-shell.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { RecapProblem } from '../recap/recap-problem.js';
import { useRecap } from '../recap/use-recap.js';
import { type SessionSummaryData, SUMMARY_LISTS } from './summary-data.js';
import { SUMMARY } from './write-summary.js';

/** What came of a working session. */
export function SessionSummaryNode({ id, data, selected }: CanvasNodeProps<SessionSummaryData>) {
  const { summary, generatedAt, generatedBy } = data;
  const isFinal = data.status === 'final';
  const { problem, writing, write } = useRecap(id, SUMMARY);
  return (
    <NodeShell
      {...{ id, data, selected }}
      look={NODE_KIND_THEME.summary}
      minWidth={380}
      minHeight={200}
      isStreaming={writing.isRunning}
    >
      <NodeColumn width="wide">
        <NodeHeader icon={ClipboardList} title={data.title || 'Session Summary'} isBypassed={data.bypassed}>
          <Badge tone={isFinal ? 'good' : 'sun'}>{isFinal ? 'Final' : 'Draft'}</Badge>
          <StopButton errand={writing} className="nodrag" />
          <NodeButton disabled={writing.isRunning} onClick={write}>
            {writing.isRunning ? 'Generating...' : 'Generate'}
          </NodeButton>
        </NodeHeader>
        <NodeBody>
          <RecapProblem problem={problem} />
          {!summary && SUMMARY_LISTS.every(({ field }) => listOf(data[field]).length === 0) && (
            <p className="text-ink-faint">
              No summary yet. Click Generate for a recap of the conversation that leads here or, without one,
              of the whole canvas.
            </p>
          )}
          {summary && (
            <div className="nowheel mb-2 max-h-50 overflow-y-auto">
              <MarkdownLite text={summary} />
            </div>
          )}
          {SUMMARY_LISTS.map(({ field, label }) => {
            const items = listOf(data[field]);
            if (items.length === 0) return null;
            return (
              <div key={field} className="py-0.5">
                <Fold title={() => `${label} (${items.length})`}>
                  <ul className={classNames('list-disc', field === 'filesChanged' && 'font-mono text-xs')}>
                    {items.map((item, index) => (
                      // biome-ignore lint/suspicious/noArrayIndexKey: items may repeat
                      <li key={index} className="break-words text-ink-soft">
                        {String(item)}
                      </li>
                    ))}
                  </ul>
                </Fold>
              </div>
            );
          })}
        </NodeBody>
        {(generatedBy || generatedAt) && (
          <footer className="flex shrink-0 justify-between gap-2 border-line border-t px-3 py-1 text-ink-faint text-xs">
            <span className="truncate">{generatedBy && `by ${generatedBy}`}</span>
            {generatedAt && <time dateTime={generatedAt}>{formatListTime(generatedAt)}</time>}
          </footer>
        )}
      </NodeColumn>
    </NodeShell>
  );
}
