import type { RouteContext } from '../../server/route-context.js';
import { createCanvasNodeTools } from './canvas/canvas-node-tools.js';
import { createOrchestratorTools } from './canvas/orchestrator-tools.js';
import { wholeCanvasTools } from './canvas/whole-canvas-tools.js';
import { createBioTools } from './editors/bio-tools.js';
import { createNotebookTools } from './editors/notebook-tools.js';
import { createPieceTools } from './editors/piece-tools.js';
import { createHistoryTools } from './history/history-tools.js';
import type { ToolFamily } from './tool-types.js';

/** What the tools take of the server. */
export type ToolServices = Pick<
  RouteContext,
  | 'activeProfileId'
  | 'clock'
  | 'getBuiltInTools'
  | 'getProfileDir'
  | 'lumoraConversations'
  | 'memoryManager'
  | 'notebookManager'
  | 'resolvedPaths'
>;

/** Every family of the assistant's own tools, in the order in which models see them. */
export const TOOL_FAMILIES: readonly ((services: ToolServices) => ToolFamily)[] = [
  createHistoryTools,
  createPieceTools,
  createBioTools,
  createNotebookTools,
  createOrchestratorTools,
  createCanvasNodeTools,
  // `createRoundtableTools` from canvas/roundtable-tools.js joins here when the canvas can hold a roundtable.
  () => wholeCanvasTools,
];
