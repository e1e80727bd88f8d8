import type { NodeFamily } from '../node-component.js';
import { ChartNode } from './chart-node.js';

/** Numbers as a picture. */
export const CHART_NODES: NodeFamily = { chart: ChartNode };
