import { Router } from 'express';
import type { ToolRunAnswer } from '#shared/graph/custom-nodes.js';
import { errorMessage, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { startingByHand } from '../../utils/tools/consent/named-places.js';

export type ToolRunContext = Pick<
  RouteContext,
  'debugLog' | 'createGlobalExecuteTool' | 'memoryManager' | 'projectIndexUtils' | 'resolvedPaths'
>;

/** Runs the tool of a node that the user has started by hand. What the tool itself says went wrong is a result, too. */
export function createToolExecutionRoute(context: ToolRunContext) {
  const { debugLog, createGlobalExecuteTool, memoryManager, projectIndexUtils, resolvedPaths } = context;

  return Router().post('/tools/execute', onFailure({ success: false }), async (req, res) => {
    const { toolName, toolArgs, projectId } = recordOf(req.body);
    if (typeof toolName !== 'string' || !toolName) throw new Refusal(400, 'toolName is required');
    if (typeof toolArgs !== 'object' || toolArgs === null) {
      throw new Refusal(400, 'toolArgs must be an object');
    }
    const executeTool = createGlobalExecuteTool(memoryManager, debugLog, projectIndexUtils, resolvedPaths);
    try {
      const result = await startingByHand(toolArgs, () =>
        executeTool(toolName, toolArgs as JsonRecord, { currentProjectId: projectId ?? null }),
      );
      res.json({ success: true, toolName, result, status: 'success' } satisfies ToolRunAnswer);
    } catch (error) {
      debugLog('[custom-nodes] a tool could not be run');
      throw new Refusal(500, errorMessage(error), { status: 'error' });
    }
  });
}
