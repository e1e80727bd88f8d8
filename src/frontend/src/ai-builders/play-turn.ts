import { explainSilence, readRefusal, sendJson } from '#lib/server/api.js';
import type { BuilderEvent } from '#shared/graph/ai-builders.js';
import { readNdjson } from '#shared/values/ndjson.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { BuilderKind, ShownTurn } from './builder-kind.js';

type TurnOptions = {
  kind: BuilderKind;
  sessionId: string;
  message: string;
  /** Shows what has just been said or done. */
  show: (turn: ShownTurn) => void;
  signal: AbortSignal;
};

/** Sends a message to the builder and follows its work. Resolves when all of it that is to be kept has been stored. */
export async function playTurn({ kind, sessionId, message, show, signal }: TurnOptions): Promise<void> {
  const address = `/api/${kind.path}/${encodeURIComponent(sessionId)}`;
  let saved: Promise<unknown> = Promise.resolve();

  /** The server keeps what is said, and leaves it to us what later turns shall know of the tools. */
  function keep(turn: ShownTurn): void {
    show(turn);
    // One after the other, since the file tells them in the order in which they come.
    saved = saved.then(() => sendJson('POST', `${address}/append`, { turn })).catch(reportLoss);
  }

  const response = await fetch(`${address}/stream`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ message }),
    signal,
  }).catch(explainSilence);
  if (!response.ok) throw await readRefusal(response);
  for await (const event of readNdjson(response.body!)) {
    // The server's own events.
    const turn = toTurn(event as BuilderEvent, kind);
    if (turn?.type === 'code') keep(turn);
    else if (turn) show(turn);
  }
  await saved;
}

function toTurn(event: BuilderEvent, kind: BuilderKind): ShownTurn | undefined {
  const timestamp = new Date().toISOString();
  if (event.type === 'assistantText') return { type: 'assistant', content: event.text, timestamp };
  if (event.type === 'error') return { type: 'error', error: event.error || 'Unknown error', timestamp };
  if (event.type === 'tool-start') {
    const { name, args } = event.tool;
    const content = `Calling tool: ${name}\nArguments: ${kind.describeArguments(args)}`;
    return { type: 'code', content, timestamp };
  }
  if (event.type === 'tool-result') {
    const { tool, status, result } = event;
    // Most tools report a failure in their result.
    const hasFailed = status === 'error' || textOf(recordOf(result).error) !== '';
    const content = `Tool ${tool.name} ${hasFailed ? 'failed' : 'completed'}\nResult: ${JSON.stringify(result ?? {}, null, 2)}`;
    const filename = kind.findWrittenFile?.(tool.name, result);
    return { type: 'code', content, timestamp, ...(filename && { filename }) };
  }
  return undefined;
}

function reportLoss(error: unknown): void {
  console.error('[AiBuilder] Error saving a tool call:', error);
}
