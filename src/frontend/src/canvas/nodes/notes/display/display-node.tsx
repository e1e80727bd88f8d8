import { MonitorDot } from 'lucide-react';
import type { NodeData } from '../../../../../../shared/graph/graph-records.js';
import { highlightMatches } from '../../../../lib/markdown/highlight-matches.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';
import { toText } from '../../../graph/node-fields.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeShell } from '../../kit/node-shell.js';
import { RenamableHeader } from '../../kit/renamable-header.js';
import type { CanvasNodeProps } from '../../node-component.js';

type DisplayData = NodeData & { textToDisplay?: string };

/** Shows the text that reaches it. */
export function DisplayNode({ id, data, selected }: CanvasNodeProps<DisplayData>) {
  const { term } = useCanvasSearch();
  const text = toText(data.runnerOutput ?? data.textToDisplay);
  const isWaiting = data.runnerOutput === undefined && !text;
  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.display} minWidth={280} minHeight={200}>
      <NodeColumn>
        <RenamableHeader {...{ id, data }} icon={MonitorDot} title="Output Display" kind="Display" />
        <NodeBody>
          <div className="nodrag nopan cursor-text select-text whitespace-pre-wrap break-words font-mono text-xs [font-variant-ligatures:none]">
            {isWaiting ? (
              <span className="text-ink-faint">(No input yet)</span>
            ) : (
              highlightMatches(text, term.trim())
            )}
          </div>
        </NodeBody>
      </NodeColumn>
    </NodeShell>
  );
}
