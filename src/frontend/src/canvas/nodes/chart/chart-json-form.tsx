import { useState } from 'react';
import { useKeptText } from '#lib/forms/use-form.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { NodeButton } from '../kit/node-button.js';
import { NodeTextArea } from '../kit/node-text-area.js';
import { useNodeFormName } from '../kit/use-node-editor.js';
import { parseChartJson } from './parse-chart-json.js';

const PLACEHOLDER = 'Paste chart JSON:\n{"type":"bar","title":"...","data":[{"label":"A","value":10}]}';

export function ChartJsonForm({ nodeId }: { nodeId: string }) {
  const canvas = useCanvas();
  const [text, setText] = useKeptText(useNodeFormName(nodeId, 'chart'));
  const [problem, setProblem] = useState<string | null>(null);

  function render(): void {
    setProblem(null);
    try {
      canvas.updateNodeData(nodeId, parseChartJson(text));
      setText('');
    } catch (error) {
      setProblem(errorMessage(error));
    }
  }

  return (
    <div className="flex flex-col gap-2">
      <NodeTextArea rows={3} takesFocus={false} placeholder={PLACEHOLDER} value={text} onChange={setText} />
      {problem && (
        <p role="alert" className="break-words text-bad text-xs">
          {problem}
        </p>
      )}
      <NodeButton look="filled" disabled={!text.trim()} onClick={render}>
        Render Chart
      </NodeButton>
    </div>
  );
}
