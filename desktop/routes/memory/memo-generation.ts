import { Router } from 'express';
import type { MemoAnswer } from '../../../src/shared/memos.js';
import { CLOUD_PROVIDERS, type CloudProvider } from '../../../src/shared/models/catalog.js';
import { errorMessage, isRecord, listOf, recordOf, textOf } from '../../../src/shared/unknown-values.js';
import type { SettingsValues } from '../../settings/settings.js';
import { NO_TEXT_NOTICE } from '../../utils/models/chat/no-text-notice.js';
import { localModelFilename, resolveModelProvider } from '../../utils/models/model-id/model-id.js';
import { LOCAL_ANY, resolveFor, withUsableKey } from '../../utils/models/model-policy/resolve-model.js';
import { NO_PROVIDER } from '../../utils/models/model-policy/write-text.js';
import { hasApiKey } from '../../utils/models/providers/provider-keys.js';
import { apiFetch } from '../../utils/system/http/api-fetch.js';
import { PROVIDER_ROUTES } from '../chat/providers/provider-routes.js';
import { createLocalMemoWriter } from './local-memo-writer.js';
import type { MemoryRoutesContext } from './memory-routes-context.js';

const NO_LOCAL_WRITER =
  'Only a model on this computer may write this, and none could. Load one in Tools > Local Models.';

export type MemoRequest = {
  messages: unknown[];
  currentGraphId: string | null;
  currentProjectId: string | null;
  skipKeystones: boolean;
  /** Nothing remembered is to sway the text. */
  skipMemoryBundle?: true;
  /** The model family, or the assistant, in whose voice the text is wanted. */
  targetGenus: string | null;
  feature: string;
};

export type Memo = { memo: string; provider: string; model: string };

/** One text from a model, without tools and without a conversation. Many features have theirs written here. */
export function createMemoGenerationRoute(
  context: Pick<MemoryRoutesContext, 'debugLog' | 'settingsManager' | 'localInference' | 'writeText'>,
) {
  const { debugLog, settingsManager } = context;
  const local = createLocalMemoWriter(context);
  const router = Router();

  router.post('/memo/generate', async (req, res) => {
    const request = readRequest(req.body);
    if (request.messages.length === 0) {
      res.status(400).json({ error: 'Missing messages for memo generation' });
      return;
    }
    try {
      const result = await generate(request);
      if ('error' in result) {
        res.status(500).json(result);
        return;
      }
      const { currentGraphId, currentProjectId } = request;
      res.json({
        ...result,
        context: { graphId: currentGraphId, projectId: currentProjectId },
      } satisfies MemoAnswer);
    } catch (error) {
      debugLog('[Memo] generation failed');
      res.status(500).json({ error: 'Failed to generate memo', details: errorMessage(error) });
    }
  });

  async function generate(request: MemoRequest): Promise<Memo | { error: string }> {
    const settings = settingsManager.getSettings();
    const isLocalWanted = settings.useLocalProcessing || request.targetGenus === 'local';
    const localMemo = isLocalWanted && (await local.writeWithProcessingModel(request, settings));
    if (localMemo) return localMemo;

    const options = { genus: readGenus(request.targetGenus, settings) };
    const model = withUsableKey(resolveFor('memoGeneration', settings, options), settings);
    const provider = resolveModelProvider(model);
    // What is meant for this machine, such as what was said to a model on it, must not go to a provider instead.
    if (provider === 'local') {
      return (await local.write(model, request)) ?? { error: describeLocalFailure(model) };
    }
    if (request.targetGenus === 'local') return { error: NO_LOCAL_WRITER };
    return hasApiKey(provider, settings) ? askProvider(provider, model, request) : { error: NO_PROVIDER };
  }

  return router;
}

function readRequest(body: unknown): MemoRequest {
  const fields = recordOf(body);
  return {
    messages: listOf(fields.messages),
    currentGraphId: textOf(fields.currentGraphId) || null,
    currentProjectId: textOf(fields.currentProjectId) || null,
    skipKeystones: Boolean(fields.skipKeystones),
    skipMemoryBundle: fields.skipMemoryBundle === true || undefined,
    targetGenus: textOf(fields.targetGenus) || null,
    feature: textOf(fields.feature) || 'memo-generation',
  };
}

/** Undefined for a voice that nobody can give, such as that of a provider without a key. */
function readGenus(genus: string | null, settings: SettingsValues): string | undefined {
  if (genus === 'lumora') return genus;
  return CLOUD_PROVIDERS.find((provider) => provider === genus && hasApiKey(provider, settings));
}

function describeLocalFailure(model: string): string {
  return model === LOCAL_ANY
    ? 'Background Processing is set to Local, but no local model is loaded that could generate. Load one in Tools > Local Models, or set a cloud model.'
    : `Local model "${localModelFilename(model)}" is set as the processing/Lumora model but could not generate (not downloaded, or failed to load). Load it in Tools > Local Models, or set a cloud model.`;
}

/** Goes through the provider's own route, so that memory, identity and usage records are those of every chat. */
async function askProvider(
  provider: CloudProvider,
  model: string,
  request: MemoRequest,
): Promise<Memo | { error: string }> {
  const { targetGenus, ...forwarded } = request;
  let response: Response;
  try {
    response = await apiFetch(`/api${PROVIDER_ROUTES[provider].path}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ ...forwarded, model, toolMode: 'none', noMemoryCapture: true }),
    });
  } catch (error) {
    return { error: `Model call failed: ${errorMessage(error)}` };
  }
  const memo = readMemo(await response.json().catch(() => null));
  return memo ? { memo, provider, model } : { error: 'Empty memo result' };
}

function readMemo(reply: unknown): string {
  if (!isRecord(reply)) return '';
  const turns = Array.isArray(reply.processedTurns) ? reply.processedTurns.filter(isRecord) : [];
  const turn = turns.find(({ type }) => type === 'assistantText');
  const memo = [turn?.content, reply.response, reply.content].find(
    (text) => typeof text === 'string' && text,
  );
  return typeof memo === 'string' && memo.trim() && memo !== NO_TEXT_NOTICE ? memo : '';
}
