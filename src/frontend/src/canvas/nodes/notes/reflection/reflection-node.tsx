import { Feather } from 'lucide-react';
import { useCallback, useState } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { ErrandText } from '#lib/work/errand-text.js';
import type { CanvasEdge, CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { estimateValue } from '../../../history/memo/context-estimate.js';
import { useGraphSummary } from '../../kit/context/use-graph-summary.js';
import { InlineSpinner } from '../../kit/inline-spinner.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeNotice } from '../../kit/node-notice.js';
import { NodeShell } from '../../kit/node-shell.js';
import { useNodeText } from '../../kit/use-node-text.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { readUpstream } from './read-upstream.js';
import { UpstreamFacts } from './upstream-facts.js';
import { askForReflection, takeReflection } from './write-reflection.js';

type ReflectionData = NodeData & {
  /** The last note. */
  aside?: string | null;
  notice?: string;
  /** Who wrote it, as `readUpstream` tells. */
  genus?: string;
  includeLayer1?: boolean;
};

/** What a model noticed in the margins of the conversation that leads here. Nothing comes after it. */
export function ReflectionNode({ id, data, selected }: CanvasNodeProps<ReflectionData>) {
  const canvas = useCanvas();
  const { term } = useCanvasSearch();
  const [includesLayer1, setIncludesLayer1] = useState(data.includeLayer1 ?? false);
  const { name, problem, writing, write } = useNodeText(id, {
    ask: () => askForReflection(canvas, id, includesLayer1),
    take: (answer) => takeReflection(canvas, id, includesLayer1, answer),
    failure: 'Failed to generate aside',
  });
  const isExploring = writing.isRunning;
  const { tokens, genus } = useGraphSummary(
    useCallback(
      (nodes: CanvasNode[], edges: CanvasEdge[]) => {
        const { text, genus } = readUpstream(id, { nodes, edges });
        return { tokens: estimateValue(text), genus };
      },
      [id],
    ),
  );
  const { aside } = data;

  return (
    <NodeShell
      {...{ id, data, selected }}
      look={NODE_KIND_THEME.comparison}
      minWidth={250}
      minHeight={120}
      hasExit={false}
    >
      <NodeColumn>
        <NodeHeader icon={Feather} title="Reflection" isBypassed={data.bypassed}>
          <StopButton errand={writing} className="nodrag" />
          <NodeButton look="filled" disabled={isExploring || tokens === 0} onClick={write}>
            {isExploring ? 'Exploring...' : aside ? 'Explore Again' : 'Explore'}
          </NodeButton>
        </NodeHeader>
        <div className="nodrag flex shrink-0 flex-col gap-2 border-line border-b px-3 py-2">
          <UpstreamFacts {...{ tokens, genus, includesLayer1 }} authorGenus={data.genus} />
          <Checkbox
            label="Include Layer 1 Context"
            hint="(keystones, identity, preferences)"
            isChecked={includesLayer1}
            onChange={setIncludesLayer1}
          />
        </div>
        <NodeBody>
          {isExploring && (
            <p className="mb-2 flex items-center gap-2 text-ink-soft">
              <InlineSpinner />
              Exploring the margins...
            </p>
          )}
          {problem && (
            <p role="alert" className="mb-2 break-words text-bad">
              {problem}
            </p>
          )}
          <div className="italic">
            <ErrandText errand={name}>
              {aside && <MarkdownLite text={aside} highlightTerm={term} />}
            </ErrandText>
          </div>
          {!aside && !isExploring && !problem && (
            <p className="text-ink-faint">
              Connect a response node above, then click Explore to see what the model noticed in the margins.
            </p>
          )}
        </NodeBody>
        <NodeNotice text={data.notice} />
      </NodeColumn>
    </NodeShell>
  );
}
