import { Router } from 'express';
import type { ToolRunAnswer } from '../../../src/shared/custom-nodes.js';
import { errorMessage, type JsonRecord, recordOf } from '../../../src/shared/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';

export type ToolRunContext = Pick<
  RouteContext,
  'debugLog' | 'createGlobalExecuteTool' | 'memoryManager' | 'projectIndexUtils' | 'resolvedPaths'
>;

/** Nodes are written by models, and fed by them: what a node asks for is not the user's word, as approvals need it. */
export const NODE_AUTHOR = 'custom-node';

/** Runs the tool of a node that the user has started by hand. What the tool itself says went wrong is a result, too. */
export function createToolExecutionRoute(context: ToolRunContext) {
  const { debugLog, createGlobalExecuteTool, memoryManager, projectIndexUtils, resolvedPaths } = context;

  return Router().post('/tools/execute', async (req, res) => {
    const { toolName, toolArgs, projectId } = recordOf(req.body);
    if (typeof toolName !== 'string' || !toolName) {
      res.status(400).json({ success: false, error: 'toolName is required' } satisfies ToolRunAnswer);
      return;
    }
    if (typeof toolArgs !== 'object' || toolArgs === null) {
      res.status(400).json({ success: false, error: 'toolArgs must be an object' } satisfies ToolRunAnswer);
      return;
    }
    const executeTool = createGlobalExecuteTool(memoryManager, debugLog, projectIndexUtils, resolvedPaths);
    try {
      const result = await executeTool(toolName, toolArgs as JsonRecord, {
        currentProjectId: projectId ?? null,
        author: NODE_AUTHOR,
      });
      res.json({ success: true, toolName, result, status: 'success' } satisfies ToolRunAnswer);
    } catch (error) {
      debugLog('[custom-nodes] a tool could not be run');
      res
        .status(500)
        .json({ success: false, error: errorMessage(error), status: 'error' } satisfies ToolRunAnswer);
    }
  });
}
