/*
 * Loads data from a known source into a chart node: when an empty chart appears, when the user
 * picks a source and when they ask again. A pick first writes the source id to the node, because
 * loaded data is kept only while the node still names that id.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { type ChartData, readChart } from './chart-data.js';
import { CHART_DATA_SOURCES } from './chart-sources.js';

/** Fills a chart from what the application knows. A failure leaves the chart as it is. */
export function useChartSource(nodeId: string, { dataSource, chartData }: ChartData) {
  const canvas = useCanvas();
  const [problem, setProblem] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setProblem);

  async function fetchSource(id = dataSource): Promise<void> {
    const load = CHART_DATA_SOURCES.find((source) => source.id === id)?.load;
    if (!load) return;
    const work = async () => {
      const loaded = await load();
      // The user may have chosen another source meanwhile.
      if (canvas.getNode(nodeId)?.data.dataSource === id) canvas.updateNodeData(nodeId, loaded);
    };
    await attempt({ otherwise: 'The data could not be loaded' }, work, id);
  }

  function choose(id: string): void {
    setProblem(null);
    if (id === 'custom') {
      // A load still under way finds `custom` in the node and drops its result, so the chart stays
      // empty.
      canvas.updateNodeData(nodeId, { dataSource: id, chartTitle: 'Chart', chartData: [] });
      return;
    }
    canvas.updateNodeData(nodeId, { dataSource: id });
    void fetchSource(id);
  }

  const onAppear = useEffectEvent(() => {
    if (readChart(chartData).entries.length === 0) void fetchSource();
  });
  // The empty list ties this to mounting, so a chart emptied later is not refilled by itself.
  useEffect(() => onAppear(), []);

  return { isLoading: isRunning(), problem, choose, refresh: () => void fetchSource() };
}
