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
import { CHAT_PATHS } from '../../../models/chat/ask-provider.js';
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

type SynthesisCall = SynthesisPrompt & { place: RoundtablePlace; timeoutMs: number };

const FEATURE = 'roundtable-synthesis';
/** Below a text that lacks its end. */
const BROKEN_END = '*The answer was too long and broke off here.*';

/** The provider's model answers as itself, without tools. Never rejects. */
export function callDirectProvider(
  provider: ModelProvider,
  call: SynthesisCall,
): Promise<SynthesisCallOutcome> {
  return limitTime(call.timeoutMs, async (signal) => {
    const body = { ...toBody(call), toolMode: 'none' };
    // A model on this computer has no route of its own.
    if (provider === 'local')
      return readStream(await post('/api/chat/stream', { ...body, feature: FEATURE }, signal));
    const response = await post(CHAT_PATHS[provider], body, signal);
    const reply = recordOf(await response.json().catch(() => null));
    const turn = listOf(reply.processedTurns).find((each) => isRecord(each) && each.type === 'assistantText');
    return {
      text: textOf(recordOf(turn).content) || textOf(reply.response) || textOf(reply.content),
      error: textOf(reply.error) || undefined,
      isTruncated: reply.truncated === true,
    };
  });
}

/** The assistant answers as Lumora, with what she knows and may do. Never rejects. */
export function callLumoraStream(call: SynthesisCall): Promise<SynthesisCallOutcome> {
  return limitTime(call.timeoutMs, async (signal) =>
    readStream(await post('/api/chat/stream', { ...toBody(call), feature: FEATURE }, signal)),
  );
}

async function limitTime(
  timeoutMs: number,
  ask: (signal: AbortSignal) => Promise<Omit<SynthesisCallOutcome, 'ok'> & { isTruncated: boolean }>,
): Promise<SynthesisCallOutcome> {
  const signal = AbortSignal.timeout(timeoutMs);
  try {
    const { isTruncated, ...answer } = await ask(signal);
    if (isTruncated && answer.text) answer.text += `\n\n${BROKEN_END}`;
    return { ok: answer.text !== '', ...answer };
  } catch (error) {
    // What there was until then is half an answer, which must not pass for a whole one.
    return { ok: false, text: '', error: signal.aborted ? 'timeout' : errorMessage(error) };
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

function post(path: string, body: JsonRecord, signal: AbortSignal): Promise<Response> {
  const headers = { 'Content-Type': 'application/json' };
  return apiFetch(path, { method: 'POST', headers, body: JSON.stringify(body), signal });
}

async function readStream(response: Response) {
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
