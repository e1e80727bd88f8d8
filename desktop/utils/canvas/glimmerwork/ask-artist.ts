import type { DebugLog } from '../../../../src/backend/base/debug-log.js';
import type { GlimmerworkArtist } from '../../../../src/shared/glimmerwork.js';
import type { CloudProvider } from '../../../../src/shared/models/catalog.js';
import { readNdjson } from '../../../../src/shared/ndjson.js';
import { errorMessage, recordOf, textOf } from '../../../../src/shared/unknown-values.js';
import { askProvider, mayThink, type ProviderAnswer } from '../../models/chat/ask-provider.js';
import { isLocalModelId } from '../../models/model-id/model-id.js';
import { OUT_OF_TOKENS } from '../../models/model-rounds/read-answer.js';
import { apiFetch } from '../../system/http/api-fetch.js';

type Prompt = { system: string; user: string };

export type ArtistServices = {
  /** The model that the user prefers for the assistant. */
  getOrchestratorModel(): string;
  debugLog: DebugLog;
};

/** A model that thinks hard can take well over ten minutes for a piece. */
const GEN_TIMEOUT_MS = 30 * 60_000;
/** For its thoughts and the piece together. */
const MAX_TOKENS = 40_000;
const FEATURE = 'glimmerwork-piece';

/** Never rejects. The text is empty where a local model wrote none. */
export function askArtist(
  { id, provider }: GlimmerworkArtist,
  prompt: Prompt,
  { getOrchestratorModel, debugLog }: ArtistServices,
): Promise<ProviderAnswer> {
  if (provider !== 'local') return askCloudArtist(provider, id, prompt, debugLog);
  // The assistant's stream answers with the preferred model, which may be one in the cloud, at a price.
  const isPreferred = isLocalModelId(getOrchestratorModel());
  return askLocalArtist(isPreferred ? '/api/chat/stream' : '/api/local-chat/stream', prompt);
}

/** A model that thinks until nothing is left for the piece is asked once more, to write at once. */
async function askCloudArtist(
  provider: CloudProvider,
  model: string,
  { system, user }: Prompt,
  debugLog: DebugLog,
): Promise<ProviderAnswer> {
  const ask = (thinks: boolean) =>
    askProvider({
      ...{ provider, model, system, prompt: user, thinks },
      maxTokens: MAX_TOKENS,
      feature: FEATURE,
      timeoutMs: GEN_TIMEOUT_MS,
    });
  const thinks = mayThink(provider, model);
  let answer = await ask(thinks);
  if (isSilent(answer) && thinks) {
    debugLog('[Glimmerwork] no piece after all the thinking, asking once more without');
    answer = await ask(false);
  }
  return isSilent(answer)
    ? { error: 'The model spent its whole budget thinking and returned no piece.' }
    : answer;
}

async function askLocalArtist(path: string, { system, user }: Prompt): Promise<ProviderAnswer> {
  const signal = AbortSignal.timeout(GEN_TIMEOUT_MS);
  try {
    const response = await apiFetch(path, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      signal,
      body: JSON.stringify({
        messages: [
          { role: 'system', content: system },
          { role: 'user', content: user },
        ],
        currentGraphId: null,
        currentProjectId: null,
        toolMode: 'none',
        skipMemoryBundle: true,
        noMemoryCapture: true,
        feature: FEATURE,
      }),
    });
    if (!response.ok || !response.body) return { error: `chat/stream HTTP ${response.status}` };
    return await readStream(response.body);
  } catch (error) {
    return { error: signal.aborted ? 'timed out' : errorMessage(error) };
  }
}

async function readStream(body: ReadableStream<Uint8Array>): Promise<ProviderAnswer> {
  let text = '';
  let reason = '';
  for await (const line of readNdjson(body)) {
    const event = recordOf(line);
    if (event.type === 'error') reason = textOf(event.error);
    // A notice is for the user, and tells why the model is silent.
    if (event.type === 'assistantText' && event.notice) reason = textOf(event.text);
    else if (event.type === 'assistantText') text += textOf(event.text);
  }
  return !text && reason ? { error: reason } : { text };
}

function isSilent(answer: ProviderAnswer): boolean {
  return 'error' in answer ? answer.error === OUT_OF_TOKENS : !answer.text;
}
