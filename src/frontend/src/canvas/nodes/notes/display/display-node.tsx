import { Code, MonitorDot, Play } from 'lucide-react';
import { useState } from 'react';
import type { NodeData } from '../../../../../../shared/graph/graph-records.js';
import { highlightMatches } from '../../../../lib/markdown/highlight-matches.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';
import { toText } from '../../../graph/node-fields.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeIconButton } from '../../kit/node-icon-button.js';
import { NodeShell } from '../../kit/node-shell.js';
import { RenamableHeader } from '../../kit/renamable-header.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { PagePane } from '../../preview/page-pane.js';

type DisplayData = NodeData & {
  textToDisplay?: string;
  /** "html" for a page, which is shown as it would look. */
  language?: string;
};

/** Shows the text that reaches it, or the page of a file. */
export function DisplayNode({ id, data, selected }: CanvasNodeProps<DisplayData>) {
  const canvas = useCanvas();
  const { term } = useCanvasSearch();
  const [wantsSource, setWantsSource] = useState(false);
  const text = toText(data.runnerOutput ?? data.textToDisplay);
  const isWaiting = data.runnerOutput === undefined && !text;
  const isPage = data.runnerOutput === undefined && text !== '' && data.language === 'html';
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
            html={text}
            nodeId={id}
            title={data.label || 'Preview'}
            // The models after this node are told of it.
            onResult={(iframeResult) => canvas.updateNodeData(id, { iframeResult })}
            className="min-h-80"
          />
        ) : (
          <NodeBody>
            <div className="nodrag nopan cursor-text select-text whitespace-pre-wrap break-words font-mono text-xs [font-variant-ligatures:none]">
              {isWaiting ? (
                <span className="text-ink-faint">(No input yet)</span>
              ) : (
                highlightMatches(text, term.trim())
              )}
            </div>
          </NodeBody>
        )}
      </NodeColumn>
    </NodeShell>
  );
}
