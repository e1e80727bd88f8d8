import { Router } from 'express';
import type { MemoAnswer } from '../../../src/shared/memos.js';
import { recordOf, textOf } from '../../../src/shared/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { readChatMessages } from '../../utils/models/chat/chat-messages.js';
import { NoTextError } from '../../utils/models/model-policy/no-text-error.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';

/** One text from a model, without tools and without a conversation, for the canvas and for scripts. */
export function createMemoGenerationRoute({ writeMemo }: Pick<RouteContext, 'writeMemo'>) {
  return Router().post(
    '/memo/generate',
    onFailure({ error: 'Failed to generate memo' }),
    async (req, res) => {
      const body = recordOf(req.body);
      const messages = readChatMessages(body.messages);
      if (messages.length === 0) throw new Refusal(400, 'Missing messages for memo generation');
      const currentGraphId = textOf(body.currentGraphId) || null;
      const currentProjectId = textOf(body.currentProjectId) || null;
      const memo = await writeMemo({
        messages,
        currentGraphId,
        currentProjectId,
        skipKeystones: Boolean(body.skipKeystones),
        skipMemoryBundle: body.skipMemoryBundle === true,
        targetGenus: textOf(body.targetGenus) || null,
        feature: textOf(body.feature) || 'memo-generation',
      }).catch((error) => {
        throw error instanceof NoTextError ? new Refusal(500, describeFailure(error)) : error;
      });
      const context = { graphId: currentGraphId, projectId: currentProjectId };
      res.json({ ...memo, context } satisfies MemoAnswer);
    },
  );
}

function describeFailure({ reason, message, cause }: NoTextError): string {
  if (reason === 'empty') return 'Empty memo result';
  return cause ? `Model call failed: ${message}` : message;
}
