import { fitText } from '#shared/texts/cut-text.js';
import type { ChartEntry } from './chart-data.js';

export const CHART_HEIGHT = 180;

/** What each kind of chart draws from. */
export type ChartDrawingProps = {
  entries: ChartEntry[];
  width: number;
  /** Called with the place of the entry that the pointer is on. */
  onHover: (index: number | null) => void;
};

export function shortenLabel(label: string, length: number): string {
  return fitText(label, Math.max(2, length));
}
