import { type Request, Router } from 'express';
import type { MemoAnswer } from '#shared/memory/memos.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isStoreOpen } from '../../memory/open-memory-store.js';
import type { ErrandRun } from '../../utils/jobs/errands/errands.js';
import { readChatMessages } from '../../utils/models/chat/chat-messages.js';
import { requireWrittenText } from '../../utils/models/model-output/require-written-text.js';
import { NoTextError } from '../../utils/models/model-policy/no-text-error.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import type { MemoryRoutesContext } from './memory-routes-context.js';

/** One text from a model, without tools and without a conversation, for the canvas and for scripts. */
export function createMemoGenerationRoute({
  writeMemo,
  errands,
  memoryManager,
}: Pick<MemoryRoutesContext, 'errands' | 'writeMemo' | 'memoryManager'>) {
  const writeKept = errands.keepHalves('memo', {
    answer: async (context: MemoAnswer['context'], memo, problem): Promise<MemoAnswer> => ({
      memo,
      stopped: true,
      ...(problem && { problem }),
      provider: '',
      model: '',
      context,
    }),
    isGone: async ({ graphId }) =>
      graphId !== null &&
      isStoreOpen(memoryManager) &&
      (await memoryManager.readGraphSaveTime(graphId)) === null,
  });

  async function write({ body: given }: Request, run: ErrandRun): Promise<MemoAnswer> {
    const body = recordOf(given);
    const messages = readChatMessages(body.messages);
    if (messages.length === 0) throw new Refusal(400, 'Missing messages for memo generation');
    const currentGraphId = textOf(body.currentGraphId) || null;
    const currentProjectId = textOf(body.currentProjectId) || null;
    const context = { graphId: currentGraphId, projectId: currentProjectId };
    return writeKept(context, run, async (onText) => {
      const memo = await writeMemo({
        messages,
        currentGraphId,
        currentProjectId,
        skipKeystones: Boolean(body.skipKeystones),
        skipMemoryBundle: body.skipMemoryBundle === true,
        targetGenus: textOf(body.targetGenus) || null,
        feature: textOf(body.feature) || 'memo-generation',
        signal: run.signal,
        onText,
      });
      return { ...memo, ...(isKept(body) && { memo: requireWrittenText(memo.memo) }), context };
    }).catch((error) => {
      throw error instanceof NoTextError ? new Refusal(500, describeFailure(error)) : error;
    });
  }

  return Router().post(
    '/memo/generate',
    onFailure({ error: 'Failed to generate memo' }),
    errands.route(nameNode, write, { endsWithPart: true, forCallerAlone: true }),
  );
}

/** What a node shows, or what stands in the place of a long conversation from then on. Scripts may ask for data. */
function isKept({ place, feature }: JsonRecord): boolean {
  return Boolean(place) || feature === 'auto-memo';
}

/** Only a node waits for its text while the user is elsewhere. */
function nameNode({ body }: Request): string | null {
  const place = textOf(recordOf(body).place);
  return place ? `memo/${place}` : null;
}

function describeFailure({ reason, message, cause }: NoTextError): string {
  if (reason === 'empty') return 'Empty memo result';
  return cause ? `Model call failed: ${message}` : message;
}
