/*
 * Takes pasted JSON, writes the chart it describes into the node and shows what went wrong. The
 * text belongs to the parent, so this form only asks for it to be emptied.
 */
import { useState } from 'react';
import { errorMessage } from '#shared/values/unknown-values.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { NodeButton } from '../kit/node-button.js';
import { NodeTextArea } from '../kit/node-text-area.js';
import { readChart } from './chart-data.js';
import { parseChartJson } from './parse-chart-json.js';

const PLACEHOLDER = 'Paste chart JSON:\n{"type":"bar","title":"...","data":[{"label":"A","value":10}]}';

type ChartJsonFormProps = { nodeId: string; text: string; setText: (text: string) => void };

export function ChartJsonForm({ nodeId, text, setText }: ChartJsonFormProps) {
  const canvas = useCanvas();
  const [problem, setProblem] = useState<string | null>(null);

  function render(): void {
    setProblem(null);
    try {
      // Throws before the node is touched, so text that is no JSON, or data that is no array,
      // leaves the earlier chart in place.
      const chart = parseChartJson(text);
      canvas.updateNodeData(nodeId, chart);
      // With what could not be drawn, the user may want to mend it.
      if (readChart(chart.chartData).leftOut.length === 0) setText('');
    } catch (error) {
      // The text stays as well, to be corrected and rendered again.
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
