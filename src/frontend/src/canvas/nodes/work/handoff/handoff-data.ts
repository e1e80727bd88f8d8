import type { NodeData } from '../../../../../../shared/graph/graph-records.js';

export type HandoffData = NodeData & {
  title?: string;
  instructions?: string[];
  /** "pending" when absent, "in_progress", "completed" or "blocked". */
  status?: string;
  notes?: string;
  blockedReason?: string;
  completedAt?: string;
};
