import type { NodeData } from '#shared/graph/graph-records.js';

export type ComparedAspect = {
  heading?: string;
  notes?: string;
  /** The id of the answer that is best in this. */
  winner?: string;
};

export type ComparisonData = NodeData & {
  title?: string;
  sourceNodeIds?: string[];
  sections?: ComparedAspect[];
  synthesis?: string;
};
