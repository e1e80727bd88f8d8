import { Router } from 'express';
import type { AnswerSharing } from '#shared/memory/answer-sharing.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { shareAnswer } from '../../memory/share-answer.js';
import { forUserOnly } from '../../utils/system/http/for-user-only.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import type { MemoryRoutesContext } from './memory-routes-context.js';

/** What no rule sees, such as a private fact in other words, the user keeps from programs outside by themselves. */
export function createAnswerSharingRoute({ memoryManager }: Pick<MemoryRoutesContext, 'memoryManager'>) {
  return Router().post('/answer-sharing', forUserOnly, async (req, res) => {
    const { graphId, turnId, isShared }: Partial<Record<keyof AnswerSharing, unknown>> = recordOf(req.body);
    if (!textOf(graphId) || !textOf(turnId) || typeof isShared !== 'boolean') {
      throw new Refusal(400, 'graphId, turnId and isShared are required');
    }
    const sharing = { graphId: textOf(graphId), turnId: textOf(turnId), isShared };
    res.json({ isRemembered: await shareAnswer(memoryManager, sharing) });
  });
}
