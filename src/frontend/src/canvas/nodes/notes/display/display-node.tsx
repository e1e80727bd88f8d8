import { Code, MonitorDot, Play } from 'lucide-react';
import { useCallback, useState } from 'react';
import { highlightMatches } from '#lib/markdown/highlight-matches.js';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import type { CanvasEdge, CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { toText } from '../../../graph/to-text.js';
import { useGraphSummary } from '../../kit/context/use-graph-summary.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeIconButton } from '../../kit/node-icon-button.js';
import { NodeShell } from '../../kit/node-shell.js';
import { RenamableHeader } from '../../kit/renamable-header.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { PagePane } from '../../preview/page-pane.js';
import { findPage, readUpstreamOutput } from './upstream-output.js';

type DisplayData = NodeData & {
  textToDisplay?: string;
  /** "html" for a page, which is shown as it would look. */
  language?: string;
};

/** Shows what the nodes before it have come to, or what it was given: a text, or a page as it would look. */
export function DisplayNode({ id, data, selected }: CanvasNodeProps<DisplayData>) {
  const canvas = useCanvas();
  const { term } = useCanvasSearch();
  const [wantsSource, setWantsSource] = useState(false);
  const upstream = useGraphSummary(
    useCallback((nodes: CanvasNode[], edges: CanvasEdge[]) => readUpstreamOutput(id, nodes, edges), [id]),
  );
  // What a node or a run has handed over counts before what stands before this node.
  const given = toText(data.runnerOutput ?? data.textToDisplay);
  const isGiven = data.runnerOutput !== undefined || given !== '';
  const page = isGiven ? findGivenPage(data) : findPage(upstream);
  const isPage = page !== undefined;
  const showsPage = isPage && !wantsSource;
  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.display} minWidth={280} minHeight={200}>
      <NodeColumn width={isPage ? 'wide' : 'normal'}>
        <RenamableHeader {...{ id, data }} icon={MonitorDot} title="Output Display" kind="Display">
          {isPage && (
            <NodeIconButton
              icon={showsPage ? Code : Play}
              label={showsPage ? 'View source' : 'Render preview (sandboxed, no network)'}
              onClick={() => setWantsSource(showsPage)}
            />
          )}
        </RenamableHeader>
        {showsPage ? (
          <PagePane
            html={page}
            nodeId={id}
            title={data.label || 'Preview'}
            // The models after this node are told of it.
            onResult={(iframeResult) => canvas.updateNodeData(id, { iframeResult })}
            className="min-h-80"
          />
        ) : (
          <NodeBody>
            {isGiven || !upstream ? (
              <div className="nodrag nopan cursor-text select-text whitespace-pre-wrap break-words font-mono text-xs [font-variant-ligatures:none]">
                {isGiven ? (
                  highlightMatches(given, term.trim())
                ) : (
                  <span className="text-ink-faint">(No input yet)</span>
                )}
              </div>
            ) : (
              <MarkdownLite text={upstream} highlightTerm={term} />
            )}
          </NodeBody>
        )}
      </NodeColumn>
    </NodeShell>
  );
}

function findGivenPage({ runnerOutput, textToDisplay, language }: DisplayData): string | undefined {
  return runnerOutput === undefined && textToDisplay && language === 'html' ? textToDisplay : undefined;
}
