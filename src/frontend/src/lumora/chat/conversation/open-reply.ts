import { explainSilence, UNKNOWN_WINDOW } from '#lib/server/api.js';
import { takeStreamSlot } from '#lib/server/stream-slots.js';
import type { OverlayStreamEvent, OverlayStreamRequest } from '#shared/lumora/lumora-chat.js';
import { readNdjson } from '#shared/values/ndjson.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';

/** Sends a message to the assistant and tells how the reply comes. Rejects with the reason when there is none. */
export async function* openReply(
  request: OverlayStreamRequest,
  signal: AbortSignal,
): AsyncGenerator<OverlayStreamEvent> {
  const leave = await takeStreamSlot({ signal });
  try {
    const response = await fetch('/api/lumora-global/stream', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(request),
      signal,
    });
    if (!response.ok || !response.body) throw await explainRefusal(response);
    // The server's own routes are the one source of these events; their types are shared with it.
    yield* readNdjson(response.body) as AsyncGenerator<OverlayStreamEvent>;
  } catch (error) {
    explainSilence(error);
  } finally {
    leave();
  }
}

async function explainRefusal(response: Response): Promise<Error> {
  if (response.status === 401) return new Error(UNKNOWN_WINDOW);
  const { error } = recordOf(await response.json().catch(() => null));
  return new Error(textOf(error) || `Lumora stream failed (HTTP ${response.status})`);
}
