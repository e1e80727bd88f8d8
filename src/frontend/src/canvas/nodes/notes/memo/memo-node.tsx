import { NotebookPen } from 'lucide-react';
import { useState } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { formatMoment } from '#lib/words/format-times.js';
import { ErrandText } from '#lib/work/errand-text.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { NodeBody } from '../../kit/node-body.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeHeader } from '../../kit/node-header.js';
import { NodeNotice } from '../../kit/node-notice.js';
import { NodeShell } from '../../kit/node-shell.js';
import { useNodeText } from '../../kit/use-node-text.js';
import type { CanvasNodeProps } from '../../node-component.js';
import { exportMemo } from './export-memo.js';
import { MEMO_LAYOUTS, MEMO_STYLES, type MemoData } from './memo-data.js';
import { MemoSelect } from './memo-select.js';
import { askForMemo, takeMemo } from './write-memo.js';

/** Sums up the conversation that leads to it, to read and to go on from. */
export function MemoNode({ id, data, selected }: CanvasNodeProps<MemoData>) {
  const canvas = useCanvas();
  const { term } = useCanvasSearch();
  const [style, setStyle] = useState(data.stylePreset ?? 'standard');
  const [layout, setLayout] = useState(data.layoutMode ?? 'bullets');
  const { name, problem, writing, write } = useNodeText(id, {
    ask: () => askForMemo(canvas, id, { style, layout }),
    take: (answer) => takeMemo(canvas, id, { style, layout }, answer),
    failure: 'Memo generation failed',
  });

  return (
    <NodeShell
      {...{ id, data, selected }}
      look={NODE_KIND_THEME.memo}
      minWidth={280}
      minHeight={180}
      isStreaming={writing.isRunning}
    >
      <NodeColumn width="wide">
        <NodeHeader icon={NotebookPen} title={data.label || 'Memo'} isBypassed={data.bypassed} />
        <div className="flex shrink-0 flex-wrap items-center gap-2 border-line border-b px-3 py-2">
          <MemoSelect label="Style" value={style} options={MEMO_STYLES} onChange={setStyle} />
          <MemoSelect label="Layout" value={layout} options={MEMO_LAYOUTS} onChange={setLayout} />
          <StopButton errand={writing} className="nodrag ml-auto" />
          <NodeButton
            look="filled"
            className={writing.isRunning ? undefined : 'ml-auto'}
            disabled={writing.isRunning}
            onClick={write}
          >
            {writing.isRunning ? 'Generating...' : 'Generate Memo'}
          </NodeButton>
        </div>
        <NodeBody>
          {problem && (
            <p role="alert" className="mb-2 break-words text-bad">
              Error: {problem}
            </p>
          )}
          <ErrandText errand={name}>
            {data.content ? (
              <MarkdownLite text={data.content} highlightTerm={term} />
            ) : (
              <p className="text-ink-faint">
                No memo yet. Connect this node to a conversation chain and click Generate.
              </p>
            )}
          </ErrandText>
        </NodeBody>
        <NodeNotice text={data.notice} />
        <footer className="flex shrink-0 flex-wrap items-center gap-2 border-line border-t px-3 py-1.5 text-ink-faint text-xs">
          <span className="flex-1">{data.createdAt && `Created: ${formatMoment(data.createdAt)}`}</span>
          <NodeButton look="quiet" disabled={!data.content} onClick={() => exportMemo(data, 'txt')}>
            Export .txt
          </NodeButton>
          <NodeButton look="quiet" disabled={!data.content} onClick={() => exportMemo(data, 'json')}>
            Export .json
          </NodeButton>
        </footer>
      </NodeColumn>
    </NodeShell>
  );
}
