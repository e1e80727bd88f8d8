import { Router } from 'express';
import type { CustomNodeRunEvent } from '#shared/graph/custom-nodes.js';
import { errorMessage, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../server/route-context.js';
import { createCustomNodeStore } from '../utils/canvas/custom-nodes/custom-node-store.js';
import { runCustomNode } from '../utils/canvas/custom-nodes/runs/run-node.js';
import { validateCustomNodeManifest } from '../utils/canvas/custom-nodes/runs/validate-manifest.js';
import { onFailure, Refusal } from '../utils/system/http/refusal.js';
import { startNdjson } from '../utils/system/http/streams.js';
import { startingByHand } from '../utils/tools/consent/named-places.js';
import type { ToolRunContext } from './custom-nodes/execute-tool.js';

/** Runs the tools of a custom node, also those that take long. */
export function createCustomNodeExecuteRoutes(
  context: ToolRunContext & Pick<RouteContext, 'KESTRELBAY_ROOT'>,
) {
  const { KESTRELBAY_ROOT, debugLog, memoryManager, projectIndexUtils, resolvedPaths } = context;
  const nodes = createCustomNodeStore({ dataRoot: KESTRELBAY_ROOT, debugLog });

  return Router().post(
    '/custom-node-execute/:nodeId',
    onFailure({ success: false }),
    async ({ params: { nodeId }, body }, res) => {
      const stored = await nodes.loadNodeManifest(nodeId);
      if (!stored) throw new Refusal(404, `Custom node "${nodeId}" not found`);
      const validation = validateCustomNodeManifest(stored);
      if (!validation.valid) throw new Refusal(400, `Invalid manifest: ${validation.error}`);
      const { manifest } = validation;

      const { args, projectId, _upstreamContext: upstream } = recordOf(body);
      const knowsUpstream = manifest.execution?.includeContext === 'auto' && typeof upstream === 'string';
      const stream = startNdjson(res);
      const executeTool = context.createGlobalExecuteTool(
        memoryManager,
        debugLog,
        projectIndexUtils,
        resolvedPaths,
        stream.signal,
      );
      const write = (event: CustomNodeRunEvent) => stream.write(event);
      try {
        await runCustomNode(manifest, {
          inputArgs: recordOf(args),
          bindings: knowsUpstream ? { upstream } : {},
          // Templates may yield anything; the executor reads what it gets as arguments.
          callTool: (name, toolArgs) =>
            startingByHand([args, manifest.execution], () =>
              executeTool(name, toolArgs as JsonRecord, { currentProjectId: projectId ?? null }),
            ),
          write,
          signal: stream.signal,
        });
      } catch (error) {
        debugLog('[custom-nodes] a run has failed');
        const code = textOf(recordOf(error).code) || 'DISPATCH_ERROR';
        write({ type: 'error', error: errorMessage(error), code });
      }
      stream.end();
    },
  );
}
