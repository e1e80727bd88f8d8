import { randomUUID } from 'node:crypto';
import type { RoundtablePlace, SynthesisToolCall } from '#shared/graph/roundtable-run.js';
import type { ModelProvider } from '#shared/models/catalog.js';
import { readNdjson } from '#shared/values/ndjson.js';
import {
  errorMessage,
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOf,
} from '#shared/values/unknown-values.js';
import { askChatRoute, type ChatReader } from '../../../models/chat/ask-chat-route.js';
import { apiFetch } from '../../../system/http/api-fetch.js';
import type { SynthesisPrompt } from './synthesis-prompts.js';

export type SynthesisCallOutcome = {
  /** True exactly when there is a text. */
  ok: boolean;
  text: string;
  toolCalls?: SynthesisToolCall[];
  /** "timeout", or what went wrong. Missing where the model simply wrote nothing. */
  error?: string;
};

type SynthesisCall = SynthesisPrompt & ChatReader & { place: RoundtablePlace; timeoutMs: number };

const FEATURE = 'roundtable-synthesis';
/** Below a text that lacks its end. */
const BROKEN_END = '*The answer was too long and broke off here.*';

/** The provider's model answers as itself, without tools. Never rejects. */
export function callDirectProvider(
  provider: ModelProvider,
  call: SynthesisCall,
): Promise<SynthesisCallOutcome> {
  return limitTime(call, async (signal) => {
    const body = { ...toBody(call), toolMode: 'none' };
    // A model on this computer has no route of its own.
    if (provider === 'local') return askAssistantRoute(body, { ...call, signal });
    const reply = await askChatRoute(provider, body, { signal, onText: call.onText });
    // With it comes what had been written until then.
    if (reply.error) throw new Error(textOf(reply.error));
    const turn = listOf(reply.processedTurns).find((each) => isRecord(each) && each.type === 'assistantText');
    return {
      text: textOf(recordOf(turn).content) || textOf(reply.response) || textOf(reply.content),
      isTruncated: reply.truncated === true,
    };
  });
}

/** The assistant answers as Lumora, with what she knows and may do. Never rejects. */
export function callLumoraStream(call: SynthesisCall): Promise<SynthesisCallOutcome> {
  return limitTime(call, (signal) => askAssistantRoute(toBody(call), { ...call, signal }));
}

/** An answer there goes on without its caller, unless it is stopped by its name. */
async function askAssistantRoute(body: JsonRecord, { signal, onText }: ChatReader & { signal: AbortSignal }) {
  const turnId = `synthesis-${randomUUID()}`;
  const stop = () =>
    void post('/api/chat/answers/stop', { turnId }).catch(() => {
      // It ends with the server then.
    });
  signal.addEventListener('abort', stop);
  try {
    const request = { ...body, feature: FEATURE, turnId, wantsPieces: onText !== undefined };
    return await readStream(await post('/api/chat/stream', request, signal), onText);
  } finally {
    signal.removeEventListener('abort', stop);
  }
}

async function limitTime(
  { timeoutMs, signal: stop }: Pick<SynthesisCall, 'timeoutMs' | 'signal'>,
  ask: (signal: AbortSignal) => Promise<Omit<SynthesisCallOutcome, 'ok'> & { isTruncated: boolean }>,
): Promise<SynthesisCallOutcome> {
  const limit = AbortSignal.timeout(timeoutMs);
  const signal = stop ? AbortSignal.any([stop, limit]) : limit;
  try {
    const { isTruncated, ...answer } = await ask(signal);
    if (isTruncated && answer.text) answer.text += `\n\n${BROKEN_END}`;
    return { ok: answer.text !== '', ...answer };
  } catch (error) {
    // What there was until then is half an answer, which must not pass for a whole one.
    return { ok: false, text: '', error: limit.aborted ? 'timeout' : errorMessage(error) };
  }
}

function toBody({ system, user, place }: SynthesisCall): JsonRecord {
  return {
    messages: [
      { role: 'system', content: system },
      { role: 'user', content: user },
    ],
    currentGraphId: place.graphId,
    currentProjectId: place.projectId,
    // The prompt quotes models, whose words would pass for the user's. The run remembers its end itself.
    noMemoryCapture: true,
  };
}

function post(path: string, body: JsonRecord, signal?: AbortSignal): Promise<Response> {
  const headers = { 'Content-Type': 'application/json' };
  return apiFetch(path, { method: 'POST', headers, body: JSON.stringify(body), signal });
}

async function readStream(response: Response, onText?: (text: string) => void) {
  if (!response.ok || !response.body) throw new Error(`chat/stream HTTP ${response.status}`);
  let text = '';
  let isTruncated = false;
  let isAfterTool = false;
  const toolCalls: SynthesisToolCall[] = [];
  const pending = new Map<string, SynthesisToolCall>();

  for await (const line of readNdjson(response.body)) {
    const event = recordOf(line);
    const tool = recordOf(event.tool);
    const id = textOf(tool.id);
    switch (event.type) {
      case 'text-piece':
        onText?.(textOf(event.text));
        break;
      case 'assistantText':
        // Nobody has said what stands in a notice: it tells the user why a model is silent.
        if (event.notice) break;
        // Each text is a whole step: without a break, the next would begin in the same line.
        if (isAfterTool && text) text += '\n\n';
        isAfterTool = false;
        text += textOf(event.text);
        break;
      case 'tool-start':
        isAfterTool = true;
        pending.set(id, { id, name: textOf(tool.name), args: tool.args, result: null, status: 'pending' });
        break;
      case 'tool-result': {
        const call = pending.get(id) ?? { id, name: textOf(tool.name) };
        pending.delete(id);
        toolCalls.push({ ...call, result: event.result, status: textOf(event.status) || 'success' });
        break;
      }
      case 'done':
        isTruncated = recordOf(event.result).truncated === true;
        break;
      case 'error':
        throw new Error(textOf(event.error) || 'unknown');
    }
  }
  return { text, toolCalls: [...toolCalls, ...pending.values()], isTruncated };
}
