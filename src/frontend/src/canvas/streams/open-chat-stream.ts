import { explainSilence, readRefusal } from '#lib/server/api.js';
import { takeStreamSlot } from '#lib/server/stream-slots.js';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { readNdjson } from '#shared/values/ndjson.js';

type StreamRequest = {
  path: string;
  body: unknown;
  signal?: AbortSignal;
  /** The AI that wrote the message in the user's place. */
  author?: string;
  /** Told whether the request has to wait until another answer has ended. */
  onWait?: (isWaiting: boolean) => void;
};

/** The events of an answer; null when the server has none to give. Rejects with its reason when it refuses. */
export async function openChatStream({
  path,
  body,
  signal,
  author,
  onWait,
}: StreamRequest): Promise<AsyncIterable<ChatStreamEvent> | null> {
  const leave = await takeStreamSlot({ signal, onWait });
  signal?.addEventListener('abort', leave);
  try {
    const response = await fetch(path, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...(author && { 'X-Kestrelbay-Actor': author }) },
      body: JSON.stringify(body),
      signal,
    });
    if (!response.ok) throw await readRefusal(response);
    if (!response.body) {
      leave();
      return null;
    }
    // The server's own routes are the one source of these events; their types are shared with it.
    return readEvents(response.body, leave) as AsyncIterable<ChatStreamEvent>;
  } catch (error) {
    leave();
    return explainSilence(error);
  }
}

async function* readEvents(body: ReadableStream<Uint8Array>, leave: () => void): AsyncGenerator<unknown> {
  try {
    yield* readNdjson(body);
  } catch (error) {
    explainSilence(error);
  } finally {
    leave();
  }
}
