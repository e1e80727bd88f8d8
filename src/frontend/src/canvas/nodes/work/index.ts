import type { NodeFamily } from '../node-component.js';
import { ComparisonNode } from './comparison/comparison-node.js';
import { DecisionPointNode } from './decision/decision-point-node.js';
import { HandoffNode } from './handoff/handoff-node.js';
import { SessionSummaryNode } from './summary/session-summary-node.js';

/** What agents put before the user: to decide, to do, to compare and to look back on. */
export const WORK_NODES: NodeFamily = {
  decisionPoint: DecisionPointNode,
  handoff: HandoffNode,
  comparison: ComparisonNode,
  sessionSummary: SessionSummaryNode,
};
