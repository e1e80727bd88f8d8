import { SquareCode } from 'lucide-react';
import { useState } from 'react';
import type { NodeData } from '#shared/graph/graph-records.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../../graph/node-themes.js';
import { toText } from '../../../graph/to-text.js';
import { NodeButton } from '../../kit/node-button.js';
import { NodeColumn } from '../../kit/node-column.js';
import { NodeShell } from '../../kit/node-shell.js';
import { RenamableHeader } from '../../kit/renamable-header.js';
import { useStoredText } from '../../kit/use-stored-text.js';
import type { CanvasNodeProps } from '../../node-component.js';

type ScriptData = NodeData & { code?: string; scriptOutput?: unknown };

/** The theme's colours for states, which the shell needs as numbers. */
const STATUS_ACCENTS: Record<string, string> = {
  running: '#f97316',
  completed: '#34d399',
  error: '#f87171',
  skipped: '#8e9bb2',
  bypassed: '#ff6b35',
};

/** A piece of source text beside the flow. It is never run. */
export function ScriptNode({ id, data, selected }: CanvasNodeProps<ScriptData>) {
  const canvas = useCanvas();
  const [isCodeShown, setIsCodeShown] = useState(true);
  const [code, setCode] = useStoredText(textOf(data.code), (code) => canvas.updateNodeData(id, { code }));
  const accent = ownValue(STATUS_ACCENTS, data.status ?? '') ?? NODE_KIND_THEME.tool.accent;
  const output = toText(data.runnerOutput || (data.scriptOutput ?? ''));
  return (
    <NodeShell {...{ id, data, selected }} look={{ accent }} minWidth={320} minHeight={280}>
      <NodeColumn width="wide" data-nodeid={id}>
        <RenamableHeader {...{ id, data }} icon={SquareCode} title="Script">
          <NodeButton aria-expanded={isCodeShown} onClick={() => setIsCodeShown(!isCodeShown)}>
            {isCodeShown ? 'Hide Code' : 'Show Code'}
          </NodeButton>
        </RenamableHeader>
        <div className="flex min-h-0 flex-auto flex-col gap-2 p-3">
          <p className="text-ink-faint text-xs">Execution disabled — source remains editable</p>
          {output && (
            <section>
              <h4 className="mb-1 text-ink-faint text-xs">Saved output history:</h4>
              <pre className="nodrag nowheel max-h-25 cursor-text select-text overflow-y-auto whitespace-pre-wrap break-words rounded-md border border-(--node-hue) bg-ground p-2 font-mono text-ink-soft text-xs [font-variant-ligatures:none]">
                {output}
              </pre>
            </section>
          )}
          {isCodeShown && (
            <textarea
              aria-label="Script source"
              spellCheck={false}
              value={code}
              onChange={(event) => setCode(event.target.value)}
              onPointerDown={(event) => event.stopPropagation()}
              className="nodrag nopan nowheel min-h-40 w-full flex-auto cursor-text resize-none select-text rounded-md border border-line-strong bg-ground px-2.5 py-2 font-mono text-ink text-xs [font-variant-ligatures:none] focus-visible:border-(--node-hue) focus-visible:outline-(--node-hue) focus-visible:outline-1 focus-visible:outline-offset-0"
            />
          )}
        </div>
      </NodeColumn>
    </NodeShell>
  );
}
