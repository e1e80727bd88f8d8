/*
 * Sets the texts of other canvas nodes next to each other and lists below them the aspects in
 * which they were compared. The node's own data holds just the ids of its sources; labels, colours
 * and texts come from the nodes on the canvas through readSources and go on to a SourceColumn for
 * each. A winner is matched by id against these sources twice: for the mark in its column and for
 * the badge beside a heading.
 */
import { Columns3 } from 'lucide-react';
import { useCallback } from 'react';
import { Badge } from '#lib/ui/badge.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { listOf } from '#shared/values/unknown-values.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { useGraphSummary } from '../../kit/context/use-graph-summary.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeShell } from '../../kit/node-shell.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { CreatedBy } from '../created-by.js';
import type { ComparedAspect, ComparisonData } from './comparison-data.js';
import { readSources } from './read-sources.js';
import { SourceColumn } from './source-column.js';

/** Several answers side by side, and which of them is best in what. */
export function ComparisonNode({ id, data, selected }: CanvasNodeProps<ComparisonData>) {
  const sourceIds = data.sourceNodeIds;
  // The callback is made anew only when the stored list of ids is another one. String lets an id
  // that was stored as the number 7 match a node with the id '7'.
  const sources = useGraphSummary(
    useCallback((nodes: CanvasNode[]) => readSources(listOf(sourceIds).map(String), nodes), [sourceIds]),
  );
  const aspects = listOf(data.sections) as ComparedAspect[];
  // Any other status, or none, counts as a draft.
  const isComplete = data.status === 'complete';
  // Up to two sources share a grid of two columns. From three on there are three columns, so a
  // fourth source begins a second row.
  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.comparison} minWidth={500} minHeight={280}>
      <NodeColumn width="widest">
        <NodeHeader
          icon={Columns3}
          title={data.title || `Compare ${sources.length} Responses`}
          isBypassed={data.bypassed}
        >
          <Badge tone={isComplete ? 'local' : 'neutral'}>{isComplete ? 'Complete' : 'Draft'}</Badge>
        </NodeHeader>
        <NodeBody>
          <div className={`grid gap-2 ${sources.length > 2 ? 'grid-cols-3' : 'grid-cols-2'}`}>
            {sources.map((source) => (
              <SourceColumn
                key={source.id}
                source={source}
                isWinner={aspects.some(({ winner }) => winner === source.id)}
              />
            ))}
          </div>
          {aspects.map(({ heading, notes, winner }, index) => {
            // Stays undefined when the aspect names no winner or one that is not among the
            // sources; the heading then stands without a badge.
            const best = sources.find((source) => source.id === winner);
            return (
              // biome-ignore lint/suspicious/noArrayIndexKey: headings may repeat
              <section key={index} className="mt-3">
                <h4 className="flex items-center gap-2 font-medium">
                  {heading}
                  {best && <Badge tone="sun">{best.label}</Badge>}
                </h4>
                <p className="whitespace-pre-wrap break-words text-ink-soft">{notes}</p>
              </section>
            );
          })}
          {data.synthesis && (
            <section className="mt-3 rounded-md border border-(--node-hue) px-3 py-2">
              <h4 className="font-medium">Synthesis</h4>
              <p className="whitespace-pre-wrap break-words text-ink-soft">{data.synthesis}</p>
            </section>
          )}
        </NodeBody>
        <CreatedBy creator={data.createdBy} />
      </NodeColumn>
    </NodeShell>
  );
}
