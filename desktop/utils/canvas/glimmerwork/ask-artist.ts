import type { DebugLog } from '#base/debug-log.js';
import type { GlimmerworkArtist } from '#shared/graph/glimmerwork.js';
import { readNdjson } from '#shared/values/ndjson.js';
import { errorMessage, recordOf, textOf } from '#shared/values/unknown-values.js';
import { askForLongText, mayThink } from '../../models/chat/ask-provider.js';
import { isLocalModelId } from '../../models/model-id/model-id.js';
import { NoTextError } from '../../models/model-policy/no-text-error.js';
import type { WriteText } from '../../models/model-policy/write-text.js';
import { apiFetch } from '../../system/http/api-fetch.js';

type Prompt = { system: string; user: string };

/** The error is for the user to read. */
type ArtistAnswer =
  /** A local model is not named. */
  { text: string; model?: string } | { error: string };

export type ArtistServices = {
  /** The model that the user prefers for the assistant. */
  getOrchestratorModel(): string;
  writeText: WriteText;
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
  services: ArtistServices,
  stopped: AbortSignal,
): Promise<ArtistAnswer> {
  if (provider !== 'local') return askCloudArtist(id, prompt, services);
  // The assistant's stream answers with the preferred model, which may be one in the cloud, at a price.
  const isPreferred = isLocalModelId(services.getOrchestratorModel());
  return askLocalArtist(isPreferred ? '/api/chat/stream' : '/api/local-chat/stream', prompt, stopped);
}

/** A model that thinks until nothing is left for the piece is asked once more, to write at once. */
async function askCloudArtist(
  model: string,
  { system, user }: Prompt,
  services: ArtistServices,
): Promise<ArtistAnswer> {
  const commission = { model, system, prompt: user, feature: FEATURE };
  const limits = { maxTokens: MAX_TOKENS, timeoutMs: GEN_TIMEOUT_MS };
  const ask = (thinks: boolean) => askForLongText(services, { ...commission, ...limits, thinks });
  const thinks = mayThink(model);
  try {
    return await ask(thinks).catch((error) => {
      if (!thinks || !isSilence(error)) throw error;
      services.debugLog('[Glimmerwork] no piece after all the thinking, asking once more without');
      return ask(false);
    });
  } catch (error) {
    return {
      error: isSilence(error)
        ? 'The model spent its whole budget thinking and returned no piece.'
        : errorMessage(error),
    };
  }
}

async function askLocalArtist(
  path: string,
  { system, user }: Prompt,
  stopped: AbortSignal,
): Promise<ArtistAnswer> {
  const limit = AbortSignal.timeout(GEN_TIMEOUT_MS);
  try {
    const response = await apiFetch(path, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      signal: AbortSignal.any([limit, stopped]),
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
    return { error: limit.aborted ? 'timed out' : errorMessage(error) };
  }
}

async function readStream(body: ReadableStream<Uint8Array>): Promise<ArtistAnswer> {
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

function isSilence(error: unknown): boolean {
  return error instanceof NoTextError && ['empty', 'cut-off'].includes(error.reason);
}
