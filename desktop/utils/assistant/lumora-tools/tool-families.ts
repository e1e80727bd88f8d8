import type { RouteContext } from '../../../server/route-context.js';
import type { Settings } from '../../../settings/settings.js';
import { createCanvasNodeTools } from './canvas/canvas-node-tools.js';
import { createOrchestratorTools } from './canvas/orchestrator-tools.js';
import { createRoundtableTools } from './canvas/roundtable-tools.js';
import { wholeCanvasTools } from './canvas/whole-canvas-tools.js';
import { createBioTools } from './editors/bio-tools.js';
import { createNotebookTools } from './editors/notebook-tools.js';
import { createPieceTools } from './editors/piece-tools.js';
import { createInterestTools } from './feeds/interest-tools.js';
import { createMemoTools } from './feeds/memo-tools.js';
import { createNewsTools } from './feeds/news-tools.js';
import { createTrendReaders, createTrendTools } from './feeds/trend-tools.js';
import { createHistoryTools } from './history/history-tools.js';
import { createScreenshotTool } from './screenshot-tool.js';
import type { ToolFamily } from './tool-types.js';
import { createDecisionTools } from './work/decision-tools.js';
import { createProjectTools } from './work/project-tools.js';
import { createScheduledTaskTools } from './work/scheduled-task-tools.js';
import { createSelectProjectTool } from './work/select-project-tool.js';

/** What the tools take of the server. */
export type ToolServices = Pick<
  RouteContext,
  | 'activeProfileId'
  | 'captureMainViewScreenshot'
  | 'clock'
  | 'debugLog'
  | 'getBuiltInTools'
  | 'getProfileDir'
  | 'interests'
  | 'lumoraConversations'
  | 'memoryManager'
  | 'news'
  | 'notebookManager'
  | 'projectIndexUtils'
  | 'recordChange'
  | 'reloadAnswers'
  | 'resolvedPaths'
  | 'twitterTrends'
  | 'userConsent'
> & { settingsManager: Pick<Settings, 'getSettings'> };

/** Every family of the assistant's own tools, in the order in which models see them. */
export const TOOL_FAMILIES: readonly ((services: ToolServices) => ToolFamily)[] = [
  createScreenshotTool,
  createHistoryTools,
  createTrendReaders,
  createPieceTools,
  createBioTools,
  createNotebookTools,
  createScheduledTaskTools,
  createMemoTools,
  createInterestTools,
  createNewsTools,
  createTrendTools,
  createDecisionTools,
  createProjectTools,
  createSelectProjectTool,
  createOrchestratorTools,
  createCanvasNodeTools,
  createRoundtableTools,
  () => wholeCanvasTools,
];
