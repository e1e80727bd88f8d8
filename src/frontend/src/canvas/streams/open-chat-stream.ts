import type { ChatStreamEvent } from '../../../../shared/chat-events.js';
import { readNdjson } from '../../../../shared/ndjson.js';
import { readRefusal } from '../../lib/api.js';

type StreamRequest = {
  path: string;
  body: unknown;
  signal?: AbortSignal;
  /** The AI that wrote the message in the user's place. */
  author?: string;
};

/** The events of an answer; null when the server has none to give. Rejects with its reason when it refuses. */
export async function openChatStream({
  path,
  body,
  signal,
  author,
}: StreamRequest): Promise<AsyncIterable<ChatStreamEvent> | null> {
  const response = await fetch(path, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...(author && { 'X-Kestrelbay-Actor': author }) },
    body: JSON.stringify(body),
    signal,
  });
  if (!response.ok) throw await readRefusal(response);
  // The server's own routes are the one source of these events; their types are shared with it.
  return response.body && (readNdjson(response.body) as AsyncIterable<ChatStreamEvent>);
}
