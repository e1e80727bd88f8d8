import { shortenText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { FakeBlock, FakeRequest } from './reply.js';
import { listRecords } from './request-reading.js';

const QUOTE_LENGTH = 200;

/** A sensible answer to a request that nobody wrote one for: what was asked for in JSON comes as JSON. */
export function writePracticeAnswer({ body }: FakeRequest): FakeBlock[] {
  // A model that cannot be forced to call a tool is asked for JSON by offering one of this name.
  const [{ name = 'respond_with_json' } = {}] = listRecords([body.tool_choice]);
  const tool = listRecords(body.tools).find((offered) => offered.name === name);
  if (tool) return [{ tool: String(tool.name), arguments: toExample(tool.input_schema) as JsonRecord }];

  const schema = findAnswerSchema(body);
  if (schema) return [JSON.stringify(toExample(schema))];

  const question = lastUserText(body).trim();
  const memoryIds = [...question.matchAll(/^Memory ID: (.+)$/gm)].map(([, id]) => id);
  // The nightly run asks for the worth of memories, from 1 to 5.
  if (memoryIds.length > 0)
    return [JSON.stringify(memoryIds.map((id, place) => ({ id, score: 1 + (place % 5) })))];

  const quote = shortenText(question, QUOTE_LENGTH);
  return [
    [
      'This is a **practice answer**: no model has read your message.',
      ...(quote ? ['You wrote:', quote.replace(/^/gm, '> ')] : []),
      'Connect a provider in the settings to talk with a real model.',
    ].join('\n\n'),
  ];
}

/** How models without a JSON mode are asked for it. */
const JSON_IN_WORDS = /^Answer with a JSON value.*?(?:JSON schema: (.+))?$/m;

/** The schema of the JSON that the request asks for; an open one when it names none. */
function findAnswerSchema(body: JsonRecord): unknown {
  const [format = {}] = listRecords([body.response_format]);
  if (isRecord(format.json_schema)) return format.json_schema.schema;
  if (format.type === 'json_object') return {};
  const [output = {}] = listRecords([body.output_config]);
  if (isRecord(output.format)) return output.format.schema;
  const [told] = listRecords(body.input);
  const inWords = JSON_IN_WORDS.exec(String(body.instructions ?? told?.content));
  if (inWords) return JSON.parse(inWords[1] ?? '{}');
  const [generation = {}] = listRecords([body.generationConfig]);
  if (generation.responseMimeType !== 'application/json') return undefined;
  return generation.responseJsonSchema ?? generation.responseSchema ?? {};
}

function toExample(schema: unknown): unknown {
  if (!isRecord(schema)) return 'Example';
  if (Array.isArray(schema.enum)) return schema.enum[0];
  const [choice] = listRecords(schema.anyOf ?? schema.oneOf);
  if (choice) return toExample(choice);
  switch (String(Array.isArray(schema.type) ? schema.type[0] : (schema.type ?? 'object')).toLowerCase()) {
    case 'object': {
      const properties = Object.entries(isRecord(schema.properties) ? schema.properties : {});
      return Object.fromEntries(properties.map(([name, property]) => [name, toExample(property)]));
    }
    case 'array':
      return [toExample(schema.items)];
    case 'number':
    case 'integer':
      return schema.minimum ?? 1;
    case 'boolean':
      return true;
    default:
      return 'Example';
  }
}

export function lastUserText(body: JsonRecord): string {
  const messages = listRecords(body.messages ?? body.contents ?? body.input);
  const message = messages.findLast(({ role }) => role === 'user');
  const content = message?.content ?? message?.parts ?? body.input;
  if (typeof content === 'string') return content;
  return listRecords(content)
    .map(({ text }) => (typeof text === 'string' ? text : ''))
    .join('\n');
}
