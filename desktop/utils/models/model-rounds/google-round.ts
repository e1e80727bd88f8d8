/*
 * Plays one round with Gemini, whole or as a stream, and brings both to the same answer. A stream
 * is first gathered into the shape of a whole response while its events go out, so texts, calls,
 * ending and usage are read by the same code afterwards. `finishAnswer` then turns a complete
 * ending with calls into `tools` and marks the last call of an incomplete one.
 */
import type { GenerateContentParameters, GenerateContentResponse, GoogleGenAI, Part } from '@google/genai';
import { BROKEN_OFF } from '../chat/provider-failure.js';
import { extractUsage } from '../usage-log/log-api-usage.js';
import { type Ending, finishAnswer } from './finish-answer.js';
import { toGoogleBody } from './google-body.js';
import type { RoundAnswer, RoundEvent, RoundRequest } from './model-round.js';

type ReadResponse = Pick<
  GenerateContentResponse,
  'candidates' | 'promptFeedback' | 'usageMetadata' | 'modelVersion'
>;

/** There is no more to come than what the model has said. */
const NATURAL_ENDS = ['STOP', 'FINISH_REASON_UNSPECIFIED', 'undefined'];

const USED_UP = ['MAX_TOKENS', 'CONTINUATION'];

/** The provider's filters, as it names them where one ends an answer. */
const FILTERS = ['SAFETY', 'RECITATION', 'BLOCKLIST', 'PROHIBITED_CONTENT', 'SPII'];

export async function playGoogleRound(client: GoogleGenAI, request: RoundRequest): Promise<RoundAnswer> {
  const { signal, onEvent, onSend } = request;
  // The declarations are already inside `config`. The list beside it is for `onSend` alone and
  // must not reach the library with the body.
  const { tools, ...body } = toGoogleBody(request);
  onSend?.({ streaming: Boolean(onEvent), tools, messages: body.contents, rawBody: body });
  // Added after `onSend`, so that the signal is no part of the raw body shown there.
  const call = { ...body, config: { ...body.config, abortSignal: signal } };
  const response = await (onEvent ? readStream(client, call, onEvent) : client.models.generateContent(call));
  const content = response.candidates?.[0]?.content;
  return finishAnswer({
    texts: joinParts(content?.parts ?? []),
    toolCalls: (content?.parts ?? []).flatMap(({ functionCall: call }) =>
      call?.name ? [{ id: call.id, name: call.name, arguments: call.args ?? {} }] : [],
    ),
    ...readEnding(response),
    usage: extractUsage('google', response),
    model: request.model,
    namedModel: response.modelVersion,
    state: { form: 'google', content },
  });
}

/**
 * Sends events as the parts arrive and returns them gathered as one candidate. Of the usage
 * reports the last one counts, of the model versions the first.
 */
async function readStream(
  client: GoogleGenAI,
  call: GenerateContentParameters,
  onEvent: (event: RoundEvent) => void,
): Promise<ReadResponse> {
  const parts: Part[] = [];
  const response: ReadResponse = {};
  let isNewPiece = true;
  for await (const piece of await client.models.generateContentStream(call)) {
    const { candidates, promptFeedback, usageMetadata, modelVersion } = piece;
    const { content, finishReason } = candidates?.[0] ?? {};
    for (const part of content?.parts ?? []) {
      parts.push(part);
      const text = readText(part);
      if (text) {
        onEvent({ type: 'text', text, isNewPiece });
        isNewPiece = false;
      } else if (endsText(part)) {
        isNewPiece = true;
      }
      const { id, name } = part.functionCall ?? {};
      if (name) onEvent({ type: 'tool-call', id, name });
    }
    // Set only once a finish reason has come: its absence is how a broken stream is told below.
    if (finishReason) response.candidates = [{ content: { role: 'model', parts }, finishReason }];
    response.promptFeedback ??= promptFeedback;
    response.modelVersion ??= modelVersion;
    if (!usageMetadata) continue;
    // Each report counts from the beginning.
    response.usageMetadata = usageMetadata;
    const usage = extractUsage('google', response);
    if (usage) onEvent({ type: 'usage', usage });
  }
  // A blocked prompt may bring no candidate at all and is still an answer, namely a refusal.
  if (!response.candidates && !response.promptFeedback?.blockReason) throw new Error(BROKEN_OFF);
  return response;
}

/** A text may come in several parts, also where one of them ends within a word. */
function joinParts(parts: Part[]): string[] {
  const texts: string[] = [];
  let isNewPiece = true;
  for (const part of parts) {
    const text = readText(part);
    // `pop` finds a text here, as `isNewPiece` turns false only after one was pushed. "Half a wo",
    // "rd.", a call and "Well." become "Half a word." and "Well.".
    if (text) texts.push((isNewPiece ? '' : texts.pop()) + text);
    isNewPiece = text ? false : isNewPiece || endsText(part);
  }
  return texts;
}

function endsText({ thought, functionCall }: Part): boolean {
  return Boolean(thought || functionCall);
}

/** Thoughts are parts like others. */
function readText({ text, thought }: Part): string {
  return (!thought && text) || '';
}

function readEnding({ candidates, promptFeedback }: ReadResponse): Ending {
  const { content, finishReason } = candidates?.[0] ?? {};
  // A missing reason becomes the text "undefined", which counts among the natural ends.
  const reason = String(promptFeedback?.blockReason ?? finishReason);
  if (promptFeedback?.blockReason || FILTERS.includes(reason)) {
    return { stopReason: 'refused', refusal: { category: reason.toLowerCase() } };
  }
  const { parts = [] } = content ?? {};
  const endsInText = joinParts(parts).length > 0 && !parts.some(({ functionCall }) => functionCall);
  // Such as at a call that the model got wrong: what it has announced would never come.
  const isBrokenOff = endsInText && !NATURAL_ENDS.includes(reason);
  return { stopReason: USED_UP.includes(reason) || isBrokenOff ? 'truncated' : 'complete' };
}
