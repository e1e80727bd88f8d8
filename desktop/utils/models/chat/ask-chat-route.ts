import type { DirectChatEvent } from '#shared/chat/chat-reply.js';
import { CHAT_PATHS, type CloudProvider } from '#shared/models/catalog.js';
import { readNdjson } from '#shared/values/ndjson.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { apiFetch } from '../../system/http/api-fetch.js';

/** Who waits for an answer. */
export type ChatReader = {
  /** Ends the turn, tools included. */
  signal?: AbortSignal;
  /** Gets the next words while the model writes them. */
  onText?: (text: string) => void;
};

/** A whole turn with a provider's model by its own route, which remembers and books it. Answers what the route does. */
export async function askChatRoute(
  provider: CloudProvider,
  body: JsonRecord,
  { signal, onText }: ChatReader = {},
): Promise<JsonRecord> {
  const response = await apiFetch(CHAT_PATHS[provider], {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ ...body, ...(onText && { wantsPieces: true }) }),
    signal,
  });
  if (!onText || !response.ok || !response.body) return recordOf(await response.json());
  // The route is this application's own.
  for await (const event of readNdjson(response.body) as AsyncIterable<DirectChatEvent>) {
    if (event.type === 'reply') return event.reply;
    onText(event.text);
  }
  throw new Error('The answer ended before it was complete');
}
