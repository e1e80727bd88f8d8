import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import type { FakeRequest } from './reply.js';
import { listRecords, readOutputLimit } from './request-reading.js';

// What single models refuse, as their providers publish it. The program has a table of its own for what it sends: read from the
// same one, a mistake in it would pass unseen.

type Refusal = readonly [models: RegExp, isRefused: (body: JsonRecord) => boolean, message: string];

const hasSampling = (body: JsonRecord) => ['temperature', 'top_p', 'top_k'].some((name) => name in body);
const hasTools = ({ tools }: JsonRecord) => listRecords(tools).length > 0;
const asksForMore = (limit: number) => (body: JsonRecord) => readOutputLimit(body) > limit;

const isForced = ({ tool_choice }: JsonRecord) =>
  ['any', 'tool'].includes(String(recordOf(tool_choice).type));
const thinking = (body: JsonRecord) => recordOf(body.thinking).type;
const effort = (body: JsonRecord) => recordOf(body.output_config).effort;

const ALWAYS_THINKING_CLAUDE = /^claude-(fable|mythos|(opus|sonnet)-5-[56])/;
const OLD_CLAUDE = /^claude-(3|haiku-4|sonnet-4-[25])/;

export const MESSAGES_REFUSALS: readonly Refusal[] = [
  [
    ALWAYS_THINKING_CLAUDE,
    (body) => thinking(body) === 'disabled',
    'thinking: type "disabled" is not supported for this model',
  ],
  [ALWAYS_THINKING_CLAUDE, isForced, 'tool_choice: type "tool" and "any" are not supported for this model'],
  [
    /^claude-(opus|sonnet)-5$/,
    (body) => isForced(body) && thinking(body) !== 'disabled',
    'Thinking may not be enabled when tool_choice forces tool use.',
  ],
  [
    /^claude-haiku-5-5/,
    (body) => thinking(body) === 'disabled' && ['xhigh', 'max'].includes(String(effort(body))),
    'output_config.effort: this level is not supported with thinking disabled',
  ],
  [OLD_CLAUDE, (body) => thinking(body) === 'adaptive', 'adaptive thinking is not supported on this model'],
  [OLD_CLAUDE, (body) => effort(body) !== undefined, 'This model does not support the effort parameter.'],
  [/^claude-(opus-4-[78]|[a-z]+-5)/, hasSampling, 'temperature, top_p and top_k are not supported'],
  [
    /^claude-(opus-4-[678]|sonnet-4-6|[a-z]+-5)/,
    ({ messages }) => listRecords(messages).at(-1)?.role === 'assistant',
    'This model does not support assistant message prefill. The conversation must end with a user message.',
  ],
  [/^claude-3/, asksForMore(8192), 'max_tokens: more than 8192, which is the maximum'],
  [OLD_CLAUDE, asksForMore(64_000), 'max_tokens: more than 64000, which is the maximum'],
  [/^claude-/, asksForMore(128_000), 'max_tokens: more than 128000, which is the maximum'],
];

export const asksToThink =
  (...efforts: string[]) =>
  (body: JsonRecord) =>
    efforts.includes(String(body.reasoning_effort ?? recordOf(body.reasoning).effort));

const EFFORT_REFUSALS: readonly Refusal[] = [
  [
    /^gpt-[34]|^grok-([23]|4\.20|4-)/,
    (body) => 'reasoning_effort' in body || 'reasoning' in body,
    'This model does not support reasoning effort.',
  ],
  [/^gpt-5\.\d-pro/, asksToThink('none', 'minimal', 'low'), 'Unsupported value for reasoning effort.'],
  [
    /^gpt-(5$|5-|6(\.\d)?-astra|6\.[1-9]-sol|[7-9])|^grok-(4\.[5-9]|[5-9])/,
    asksToThink('none'),
    "Unsupported value: 'none' is not supported with this model.",
  ],
  [
    /^gpt-(5\.|[6-9])|^grok-/,
    asksToThink('minimal'),
    "Unsupported value: 'minimal' is not supported with this model.",
  ],
];

const USE_RESPONSES =
  'Function tools are not supported with this model in /v1/chat/completions. Use /v1/responses instead.';

export const CHAT_REFUSALS: readonly Refusal[] = [
  ...EFFORT_REFUSALS,
  [/^gpt-5\.\d-pro|multi-agent/, () => true, 'This is not a chat model. Use /v1/responses instead.'],
  [/^gpt-([6-9]|\d\d)/, hasTools, USE_RESPONSES],
  [/^gpt-5\.6/, (body) => hasTools(body) && body.reasoning_effort !== 'none', USE_RESPONSES],
  [/^gpt-5\.[245]/, (body) => hasTools(body) && 'reasoning_effort' in body, USE_RESPONSES],
  [
    /^gpt-([5-9]|\d\d)/,
    hasSampling,
    "Unsupported parameter: 'temperature' is not supported with this model.",
  ],
  [
    /^gpt-([5-9]|\d\d)/,
    (body) => 'max_tokens' in body,
    "Unsupported parameter: 'max_tokens' is not supported with this model. Use 'max_completion_tokens' instead.",
  ],
  [
    /^gpt-4o/,
    asksForMore(16_384),
    'max_tokens is too large. This model supports at most 16384 completion tokens.',
  ],
  [
    /^gpt-/,
    asksForMore(128_000),
    'max_tokens is too large. This model supports at most 128000 completion tokens.',
  ],
  [
    /^grok-2/,
    ({ messages }) => JSON.stringify(messages).includes('"type":"image_url"'),
    'Image inputs are not supported by this model.',
  ],
];

export const RESPONSES_REFUSALS: readonly Refusal[] = [
  ...EFFORT_REFUSALS,
  [
    /^gpt-([5-9]|\d\d)/,
    hasSampling,
    "Unsupported parameter: 'temperature' is not supported with this model.",
  ],
  [
    /^gpt-5\.\d-pro/,
    ({ text }) => 'format' in recordOf(text),
    "Invalid parameter: 'text.format' of type 'json_schema' is not supported with this model.",
  ],
  [
    /^gpt-/,
    (body) => Number(body.max_output_tokens) < 16,
    "Invalid 'max_output_tokens': integer below minimum value. Expected a value >= 16.",
  ],
  [/multi-agent/, hasTools, 'Client-side tools for multi-agent models require beta access'],
  [/^gpt-/, asksForMore(128_000), 'max_output_tokens is too large: 128000 at most.'],
];

const thinkingLevel = ({ generationConfig }: JsonRecord) =>
  recordOf(recordOf(generationConfig).thinkingConfig).thinkingLevel;

export const GEMINI_REFUSALS: readonly Refusal[] = [
  [
    /^gemini-2/,
    (body) => thinkingLevel(body) !== undefined,
    'Thinking level is not supported for this model.',
  ],
  [
    /^gemini-(3\.[78]|[4-9]|.*-pro)/,
    (body) => thinkingLevel(body) === 'MINIMAL',
    'Thinking level MINIMAL is not supported for this model.',
  ],
  [
    /^gemini-3\.[5-8]-flash/,
    ({ contents }) => listRecords(contents).at(-1)?.role === 'model',
    'Please ensure that the conversation ends with a user turn.',
  ],
  [
    /^gemini-/,
    asksForMore(65_536),
    'Unable to submit request because maxOutputTokens must be in the range from 1 to 65536.',
  ],
];

export function findRefusal(refusals: readonly Refusal[], { model, body }: FakeRequest): string | undefined {
  return refusals.find(([models, isRefused]) => models.test(model) && isRefused(body))?.[2];
}
