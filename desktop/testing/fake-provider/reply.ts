import type { IncomingHttpHeaders } from 'node:http';
import type { CloudProvider } from '#shared/models/catalog.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';

/** A text, a thought, or a call of a tool. Arguments given as text go out as they stand, also when they are no JSON. */
export type FakeBlock =
  string | { thinking: string } | { tool: string; arguments?: JsonRecord | string; id?: string };

export type FakeUsage = { input: number; output: number; cacheRead: number; cacheCreation: number };

/** What the model answers, before it is put into a provider's form. */
export type FakeAnswer = {
  blocks: FakeBlock[];
  usage: FakeUsage;
  /** The answer ended at the output limit. */
  outOfTokens: boolean;
  /** The model declined. Anthropic tells for which category of harm, though not always. */
  refusal?: { category?: string };
};

export type FakeRequest = {
  provider: CloudProvider;
  /** As the provider's documentation names it, such as `/v1/messages`. */
  path: string;
  model: string;
  headers: IncomingHttpHeaders;
  body: JsonRecord;
  /** True once the caller has gone away before the end of the answer. */
  cancelled: boolean;
};

/** A server-sent event; a text is sent as it stands. */
export type FakeEvent = { event?: string; data: object | string };

/** One provider interface in its published form. */
export type WireForm = {
  isStreamed(request: FakeRequest): boolean;
  toBody(answer: FakeAnswer, request: FakeRequest): object;
  toEvents(answer: FakeAnswer, request: FakeRequest): FakeEvent[];
  toError(status: number, message: string, param?: string): object;
  /** Why the provider would refuse the request, by the rules that it publishes. */
  findFault(request: FakeRequest): string | Fault | undefined;
};

/** OpenAI names the parameter at fault apart from its message. */
export type Fault = { message: string; param?: string };

export type ToolBlock = { id: string; name: string; argumentText: string; arguments: unknown };

export function textsOf({ blocks }: FakeAnswer): string[] {
  return blocks.filter((block) => typeof block === 'string');
}

export function toolsOf({ blocks }: FakeAnswer): ToolBlock[] {
  return blocks.flatMap((block) =>
    typeof block === 'object' && 'tool' in block ? [readToolBlock(block)] : [],
  );
}

/** Each call has an id of its own, also in different answers. */
const callIds = new WeakMap<object, string>();
let callCount = 0;

export function readToolBlock(block: {
  tool: string;
  arguments?: JsonRecord | string;
  id?: string;
}): ToolBlock {
  if (!callIds.has(block)) callIds.set(block, block.id ?? `call_${++callCount}`);
  const id = callIds.get(block)!;
  const { tool: name, arguments: given = {} } = block;
  const argumentText = typeof given === 'string' ? given : JSON.stringify(given);
  // Where a provider sends arguments as JSON, broken ones have no form.
  return { id, name, argumentText, arguments: typeof given === 'string' ? {} : given };
}

/** Cuts a text as models stream it, a few letters at a time. */
export function toPieces(text: string): string[] {
  return text.match(/\s*\S+\s*/g) ?? (text ? [text] : []);
}
