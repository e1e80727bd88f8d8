import type OpenAI from 'openai';
import type {
  Response,
  ResponseCreateParamsNonStreaming,
  ResponseInputItem,
} from 'openai/resources/responses/responses';
import { findModelRules } from '#shared/models/find-model-rules.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { type ChatMessage, contentToText, joinText } from '../chat/chat-messages.js';
import { toOpenAIContent } from '../chat/image-parts.js';
import { BROKEN_OFF } from '../chat/provider-failure.js';
import { readToolArguments } from '../chat/tool-arguments.js';
import { convertToolsToOpenAI, withSendableName } from '../chat/tool-converters.js';
import { extractUsage } from '../usage-log/log-api-usage.js';
import { joinSystem, listAsides, readState } from './conversation.js';
import { type Ending, finishAnswer } from './finish-answer.js';
import { askForJsonInWords, takeJson } from './json-in-words.js';
import type { RoundAnswer, RoundEvent, RoundMessage, RoundRequest } from './model-round.js';

type Body = ResponseCreateParamsNonStreaming & { input: ResponseInputItem[] };

/** For models that Chat Completions answers with nothing or refuses tools for. */
export async function playResponsesRound(client: OpenAI, request: RoundRequest): Promise<RoundAnswer> {
  const { model, signal, onEvent, onSend } = request;
  const body = toBody(request);
  onSend?.({
    streaming: Boolean(onEvent),
    tools: body.tools ?? [],
    messages: body.input,
    rawBody: body,
  });
  const response = onEvent
    ? await readStream(client, body, { signal }, onEvent)
    : await client.responses.create(body, { signal });
  if (response.status === 'failed') throw toReport(response.error);

  const { output = [] } = response;
  const texts = output
    .map((item) =>
      item.type === 'message'
        ? item.content.map((part) => (part.type === 'output_text' ? part.text : '')).join('')
        : '',
    )
    .filter(Boolean);
  return finishAnswer({
    texts: request.json ? takeJson(texts) : texts,
    toolCalls: output.flatMap((item) =>
      item.type === 'function_call'
        ? [{ id: item.call_id, name: item.name, ...readToolArguments(item.arguments) }]
        : [],
    ),
    ...readEnding(response),
    usage: extractUsage('openai', response),
    model,
    namedModel: response.model,
    state: { form: 'responses', output },
  });
}

function toBody(request: RoundRequest): Body {
  const { model, system, messages, toolChoice, json, maxTokens, leastThought } = request;
  const tools = convertToolsToOpenAI(json ? [] : (request.tools ?? [])).map(({ function: tool }) => ({
    type: 'function' as const,
    name: tool.name,
    description: tool.description,
    parameters: tool.parameters ?? null,
    // Otherwise this interface makes the model fill in every argument that may be left out.
    strict: false,
  }));
  const isSystem = (message: RoundMessage): message is ChatMessage =>
    'role' in message && message.role === 'system';
  const instructions = [
    ...(system ? [joinSystem(system)] : []),
    ...messages.filter(isSystem).map(({ content }) => contentToText(content)),
    ...(json ? [askForJsonInWords(json)] : []),
  ].join('\n');
  const input = messages.filter((message) => !isSystem(message)).flatMap(toInput);
  const isToldFirst = instructions && findModelRules(model).refusesInstructions;
  return {
    model,
    input: isToldFirst ? [{ role: 'system', content: instructions }, ...input] : input,
    max_output_tokens: maxTokens,
    ...(leastThought && { reasoning: { effort: leastThought } }),
    // This interface would keep every conversation at the provider, where nobody asks for it again.
    store: false,
    ...(instructions && !isToldFirst && { instructions }),
    ...(tools.length > 0 && {
      tools,
      // Sealed, the model's thoughts can come back to it with the results. Otherwise it begins anew after each tool.
      include: ['reasoning.encrypted_content' as const],
      ...(toolChoice && { tool_choice: toolChoice === 'any' ? ('required' as const) : toolChoice }),
    }),
  };
}

function toInput(message: RoundMessage): ResponseInputItem[] {
  if (!('answer' in message)) return [toInputMessage(message)];
  const { output } = readState(message.answer, 'responses');
  const answered = new Set(message.results.map(({ call }) => call.id));
  return [
    ...output
      .filter((item) => item.type !== 'function_call' || answered.has(item.call_id))
      .map((item) => (item.type === 'function_call' ? withSendableName(item) : item)),
    ...message.results.map(({ call, result }) => ({
      type: 'function_call_output' as const,
      call_id: call.id ?? '',
      output: contentToText(result),
    })),
    ...listAsides(message).map(toInputMessage),
  ] as ResponseInputItem[];
}

function toInputMessage({ role, content }: ChatMessage): ResponseInputItem {
  const parts = toOpenAIContent(content);
  if (!Array.isArray(parts)) return { role, content } as ResponseInputItem;
  // What the model itself has said is taken as text only.
  return {
    role,
    content: role === 'assistant' ? joinText(content) : parts.map(toInputPart),
  } as ResponseInputItem;
}

function toInputPart(part: unknown): unknown {
  if (!isRecord(part)) return part;
  if (part.type === 'text') return { type: 'input_text', text: part.text };
  if (part.type !== 'image_url') return part;
  const image = part.image_url;
  return { type: 'input_image', image_url: isRecord(image) && image.url ? image.url : image };
}

async function readStream(
  client: OpenAI,
  body: Body,
  options: { signal?: AbortSignal },
  onEvent: (event: RoundEvent) => void,
): Promise<Response> {
  let response: Response | undefined;
  let isNewPiece = true;
  for await (const event of await client.responses.create({ ...body, stream: true }, options)) {
    switch (event.type) {
      case 'response.output_item.added':
        isNewPiece = true;
        if (event.item.type !== 'function_call') break;
        onEvent({ type: 'tool-call', id: event.item.call_id, name: event.item.name });
        break;
      case 'response.output_text.delta':
        onEvent({ type: 'text', text: event.delta, isNewPiece });
        isNewPiece = false;
        break;
      case 'error':
        throw toReport(event);
      case 'response.completed':
      case 'response.incomplete':
      case 'response.failed':
        response = event.response;
    }
  }
  if (!response) throw new Error(BROKEN_OFF);
  return response;
}

/** As the library gives what is reported in place of an answer. */
function toReport(report: { code: string | null; message: string } | null): Error {
  const { code, message } = report ?? { code: 'server_error', message: 'The provider reported a failure' };
  return Object.assign(new Error(message), { code, error: report });
}

function readEnding({ output = [], incomplete_details: details }: Response): Ending {
  const parts = output.flatMap((item) => (item.type === 'message' ? item.content : []));
  const refusal = parts.find((part) => part.type === 'refusal')?.refusal;
  if (refusal) return { stopReason: 'refused', refusal: { words: refusal } };
  if (details?.reason === 'content_filter') {
    return { stopReason: 'refused', refusal: { category: 'content filter' } };
  }
  return { stopReason: details?.reason === 'max_output_tokens' ? 'truncated' : 'complete' };
}
