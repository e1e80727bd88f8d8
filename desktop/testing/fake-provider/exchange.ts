import type { IncomingMessage, ServerResponse } from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import { CLOUD_PROVIDERS, type CloudProvider } from '#shared/models/catalog.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { FakeEvent, FakeRequest } from './reply.js';

const ADDRESS = new RegExp(`^/(${CLOUD_PROVIDERS.join('|')})(/.*)$`);

export async function readRequest(req: IncomingMessage): Promise<FakeRequest | undefined> {
  const [, provider, path] = ADDRESS.exec(req.url ?? '') ?? [];
  const chunks: Buffer[] = [];
  for await (const chunk of req) chunks.push(chunk);
  if (!path || req.method !== 'POST') return undefined;
  const isJson = req.headers['content-type']?.includes('json');
  const parsed: unknown = isJson ? JSON.parse(Buffer.concat(chunks).toString('utf8')) : undefined;
  const body = isRecord(parsed) ? parsed : {};
  const model = String(body.model ?? /models\/([^/:]+):/.exec(path)?.[1]);
  return { provider: provider as CloudProvider, path, model, headers: req.headers, body, cancelled: false };
}

export function sendJson(res: ServerResponse, status: number, body: object, isCutOff = false): void {
  const bytes = Buffer.from(JSON.stringify(body));
  res.writeHead(status, { 'Content-Type': 'application/json', 'Content-Length': bytes.length });
  if (isCutOff) res.write(bytes.subarray(0, bytes.length / 2), () => res.destroy());
  else res.end(bytes);
}

export async function sendEvents(
  res: ServerResponse,
  events: FakeEvent[],
  { pauseMs, cutOff }: { pauseMs?: number; cutOff?: boolean },
): Promise<void> {
  res.writeHead(200, { 'Content-Type': 'text/event-stream' });
  for (const { event, data } of cutOff ? events.slice(0, events.length / 2) : events) {
    const text = typeof data === 'string' ? data : JSON.stringify(data);
    res.write(`${event ? `event: ${event}\n` : ''}data: ${text}\n\n`);
    if (pauseMs) await pause(pauseMs);
    if (res.destroyed) return;
  }
  // Once what was written has left, so that the caller has half an answer and not none.
  if (cutOff) res.write('', () => res.destroy());
  else res.end();
}
