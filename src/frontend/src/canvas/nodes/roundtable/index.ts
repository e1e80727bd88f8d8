import type { NodeFamily } from '../node-component.js';
import { RoundtableInputNode } from './input/roundtable-input-node.js';
import { OrchestratorInputNode } from './orchestrator/orchestrator-input-node.js';
import { RoundtableResponseNode } from './response/roundtable-response-node.js';

/** Questions to several models at once. */
export const ROUNDTABLE_NODES: NodeFamily = {
  enhancedLumoraInput: RoundtableInputNode,
  enhancedLumoraResponse: RoundtableResponseNode,
  orchestratorInput: OrchestratorInputNode,
};
