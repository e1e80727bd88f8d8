import { Router } from 'express';
import { appendJsonLine } from '#base/files/json-lines.js';
import { type CustomNodeAnswer, type CustomNodeList, toCustomNodeId } from '#shared/graph/custom-nodes.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { createCustomNodeStore } from '../../utils/canvas/custom-nodes/custom-node-store.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { createCustomNodeBuilder } from '../../utils/tools/ai-builders/custom-node-builder.js';
import type { BuilderServices } from '../../utils/tools/ai-builders/play-builder-turn.js';
import { createBuilderRoutes, refuseMissing } from '../ai-builders/builder-routes.js';
import { createToolExecutionRoute } from './execute-tool.js';

/** Kinds of nodes that the user has made, the chats in which they are written, and the tools that they run. */
export function createCustomNodeRoutes(context: BuilderServices & Pick<RouteContext, 'KESTRELBAY_ROOT'>) {
  const { KESTRELBAY_ROOT: dataRoot, debugLog } = context;
  const nodes = createCustomNodeStore({ dataRoot, debugLog });
  const builder = createCustomNodeBuilder(dataRoot, nodes);

  const router = Router()
    .use(['/custom-nodes', '/custom-node-builders'], onFailure({ success: false }))

    .get('/custom-nodes/list', async (_req, res) => {
      res.json({ success: true, nodes: await nodes.list() } satisfies CustomNodeList);
    })

    .get('/custom-nodes/:nodeId', async ({ params: { nodeId } }, res) => {
      const node = await nodes.read(nodeId);
      const answer: CustomNodeAnswer = node
        ? { success: true, node }
        : // No 404: the builder's screen asks for a node until it exists.
          { success: false, notFound: true, error: 'Custom node not found' };
      res.json(answer);
    })

    .delete('/custom-nodes/:nodeId', async ({ params: { nodeId }, query }, res) => {
      const name = await nodes.remove(nodeId);
      if (name === undefined) throw new Refusal(404, 'Custom node not found');
      if ((query.deleteBuilderChats ?? 'true') === 'true') await removeBuilderChats(nodeId, name);
      res.json({ success: true, message: `Custom node ${nodeId} deleted successfully` });
    })

    .post('/custom-node-builders/:builderId/append', async ({ params: { builderId }, body }, res) => {
      const { turn } = recordOf(body);
      if (!turn) throw new Refusal(400, 'Turn is required');
      await appendJsonLine((await builder.chats.find(builderId)) ?? refuseMissing(), turn);
      res.json({ success: true });
    });

  async function removeBuilderChats(nodeId: string, name: string): Promise<void> {
    const meant = new Set([nodeId, name, toCustomNodeId(nodeId), toCustomNodeId(name)]);
    try {
      await builder.chats.removeNamed((each) => meant.has(each) || meant.has(toCustomNodeId(each)));
    } catch {
      debugLog('[custom-nodes] the builder chats of a deleted node could not be deleted');
    }
  }

  return router.use(createToolExecutionRoute(context), createBuilderRoutes(builder, context));
}
