import { dirname } from 'node:path';
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import type { IkigaiAnswer } from '#shared/profile/ikigai.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { withStop } from '../../utils/models/model-policy/with-stop.js';
import { drawIkigai } from '../../utils/profile/ikigai/draw-ikigai.js';
import { createIkigaiStore } from '../../utils/profile/ikigai/ikigai-store.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import { editIkigai } from './edit-ikigai.js';

type IkigaiRoutesContext = Pick<
  RouteContext,
  | 'activeProfileId'
  | 'clock'
  | 'debugLog'
  | 'errands'
  | 'getModelForProvider'
  | 'notebookManager'
  | 'resolvedPaths'
  | 'writeText'
>;

export function createIkigaiRoutes(context: IkigaiRoutesContext) {
  const { clock = systemClock, errands, resolvedPaths } = context;
  const ikigai = createIkigaiStore({ profileRoot: dirname(resolvedPaths.memoryPath), clock });
  const services = { ...context, ikigai };
  const router = Router();

  router.get(
    '/ikigai',
    onFailure({ error: 'Failed to read ikigai' }),
    async (_req, res) => void res.json({ doc: await ikigai.read() } satisfies IkigaiAnswer),
  );

  router.post(
    '/ikigai/generate',
    onFailure({ error: 'Generation failed' }),
    errands.route('ikigai', async (req, { signal }) => {
      const wanted = recordOf(req.body).provider || 'anthropic';
      const provider = CLOUD_PROVIDERS.find((each) => each === wanted);
      if (!provider) throw new Refusal(400, `Unknown provider: ${wanted}`);
      const doc = await drawIkigai(withStop(services, signal), provider);
      return { success: true, doc } satisfies IkigaiAnswer;
    }),
  );

  router.post('/ikigai/update', onFailure({ error: 'Update failed' }), async (req, res) => {
    const edit = recordOf(req.body);
    if (edit.op === 'undo-drawing') {
      const doc = await ikigai.undoRedraw();
      if (!doc) throw new Refusal(404, 'There is no earlier drawing.');
      res.json({ success: true, doc } satisfies IkigaiAnswer);
      return;
    }
    const doc = await ikigai.edit((stored) => {
      if (!stored) throw new Refusal(404, 'No ikigai yet — generate one first.');
      return editIkigai(stored, edit);
    });
    res.json({ success: true, doc } satisfies IkigaiAnswer);
  });

  return router;
}
