/*
 * Shows a chart node: its header with the kinds of chart, the menu of sources, the drawing and
 * what was left out of it. What is drawn is read anew from the node's data on each render, so a
 * click on a kind only has to update that data. Data comes in by two ways, from `useChartSource`
 * for a chosen source or from `ChartJsonForm` for pasted text. A problem in loading is shown above
 * the chart and does not replace it.
 */
import {
  ChartArea,
  ChartColumn,
  ChartLine,
  ChartPie,
  ChevronDown,
  type LucideIcon,
  RefreshCw,
} from 'lucide-react';
import { useKeptText } from '#lib/forms/use-form.js';
import { Menu } from '#lib/ui/menu.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../graph/node-themes.js';
import { NodeButton } from '../kit/node-button.js';
import { NodeColumn } from '../kit/node-column.js';
import { NodeHeader } from '../kit/node-header.js';
import { NodeIconButton } from '../kit/node-icon-button.js';
import { NodeShell } from '../kit/node-shell.js';
import { useNodeFormName } from '../kit/use-node-editor.js';
import type { CanvasNodeProps } from '../node-component.js';
import { ChartBody, describeEntry } from './chart-body.js';
import { CHART_TYPES, type ChartData, readChart } from './chart-data.js';
import { ChartJsonForm } from './chart-json-form.js';
import { CHART_DATA_SOURCES } from './chart-sources.js';
import { useChartSource } from './use-chart-source.js';

/**
 * Keyed by `CHART_TYPES`, so a new kind without an icon does not compile.
 */
const TYPE_ICONS: Record<(typeof CHART_TYPES)[number], LucideIcon> = {
  bar: ChartColumn,
  line: ChartLine,
  area: ChartArea,
  pie: ChartPie,
};

/** Draws a few labelled values: a model's, the user's own, or what the application can count. */
export function ChartNode({ id, data, selected }: CanvasNodeProps<ChartData>) {
  const canvas = useCanvas();
  // These defaults are for showing only and are not written to the node.
  const { chartType = 'bar', chartTitle, dataSource = 'custom' } = data;
  const { isLoading, problem, choose, refresh } = useChartSource(id, data);
  const { entries, leftOut } = readChart(data.chartData);
  // A pie gives negative values no share, so they are named below it. They stay in `entries`,
  // which keeps the indexes for colours and the tip as they are.
  const withoutShare = chartType === 'pie' ? entries.filter(({ value }) => value < 0) : [];
  // Held here and not in the form, which is taken away and put back as the conditions below
  // change.
  const [json, setJson] = useKeptText(useNodeFormName(id, 'chart'));
  // An unknown id finds nothing: the menu then says "Select source", and there is no button to
  // refresh.
  const source = CHART_DATA_SOURCES.find((source) => source.id === dataSource);

  // For custom data the form is there while there is nothing to draw or text is left in it. After
  // a paste that could be drawn in full, the text is emptied and the form goes; otherwise it stays
  // beside the chart.
  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.chart} minWidth={320} minHeight={260}>
      <NodeColumn>
        <NodeHeader icon={ChartColumn} title={chartTitle || 'Chart'} isBypassed={data.bypassed}>
          <span className="flex shrink-0">
            {CHART_TYPES.map((type) => (
              <NodeIconButton
                key={type}
                icon={TYPE_ICONS[type]}
                label={type}
                aria-pressed={type === chartType}
                className={type === chartType ? 'px-1! text-(--node-hue)!' : 'px-1!'}
                onClick={() => canvas.updateNodeData(id, { chartType: type })}
              />
            ))}
            {source?.load && (
              <NodeIconButton icon={RefreshCw} label="Refresh data" isBusy={isLoading} onClick={refresh} />
            )}
          </span>
        </NodeHeader>
        <div className="flex flex-auto flex-col gap-2.5 p-3">
          <Menu
            trigger={
              <NodeButton look="quiet" className="self-start">
                {source?.label ?? 'Select source'}
                <ChevronDown aria-hidden />
              </NodeButton>
            }
            entries={CHART_DATA_SOURCES.map((source) => ({
              label: source.label,
              isCurrent: source.id === dataSource,
              onSelect: () => choose(source.id),
            }))}
          />
          {problem && (
            <p role="alert" className="break-words text-bad text-xs">
              The data could not be loaded: {problem}
            </p>
          )}
          {isLoading ? (
            <p role="status" className={PLACE}>
              Loading data...
            </p>
          ) : entries.length > 0 ? (
            <ChartBody entries={entries} chartType={chartType} />
          ) : (
            <p className={PLACE}>Select a data source or paste chart JSON</p>
          )}
          <NotDrawn reason="there is no number" values={leftOut} />
          <NotDrawn reason="no share is below 0" values={withoutShare.map(describeEntry)} />
          {dataSource === 'custom' && (entries.length === 0 || json) && (
            <ChartJsonForm nodeId={id} text={json} setText={setJson} />
          )}
        </div>
      </NodeColumn>
    </NodeShell>
  );
}

function NotDrawn({ reason, values }: { reason: string; values: string[] }) {
  // Callers need not check for an empty list themselves.
  if (values.length === 0) return null;
  return (
    <p role="status" className="break-words text-sun text-xs">
      Not drawn, as {reason}: {shortenText(values.join(', '), LONGEST_LIST)}
    </p>
  );
}

const LONGEST_LIST = 200;

/**
 * By Tailwind's usual spacing `h-45` is 180 pixels, as high as `CHART_HEIGHT`, so the node keeps
 * its height when a chart takes this place.
 */
const PLACE = 'grid h-45 place-items-center text-ink-faint text-xs';
