import type { Tool } from '@anthropic-ai/sdk/resources/messages';
import type { Schema } from '@google/genai';
import type { JsonRecord } from '../../../../../src/shared/records.js';
import { supportsForcedToolUse } from '../../../../utils/chat/anthropic-helpers.js';

const JSON_TOOL = 'respond_with_json';

const JSON_TOOL_DESCRIPTION =
  'Return your JSON response by calling this tool. The tool input IS the response payload — return ONLY the JSON, no prose, no preamble. Populate every required field with substantive content; do NOT return empty strings, empty arrays, or null for required fields. Use the exact JSON shape described in the schema and in the user message.';

const OPEN_SCHEMA = { type: 'object', additionalProperties: true };

/** How each provider is asked for JSON, in place of the tools that its request offers otherwise. */
export const JSON_FORMS = {
  anthropic: (schema: JsonRecord | undefined, model: string) => ({
    tools: [
      {
        name: JSON_TOOL,
        description: JSON_TOOL_DESCRIPTION,
        input_schema: (schema ?? OPEN_SCHEMA) as Tool.InputSchema,
      },
    ],
    // Where the tool cannot be forced, its description has to be enough.
    ...(supportsForcedToolUse(model) && { tool_choice: { type: 'tool' as const, name: JSON_TOOL } }),
  }),

  google: (schema: JsonRecord | undefined) => ({
    responseMimeType: 'application/json',
    // The library turns plain JSON schema into the provider's own, though its type asks for the latter.
    ...(schema && { responseSchema: schema as Schema }),
  }),

  /** Also the form of xAI. */
  openai: (schema: JsonRecord | undefined) => ({
    response_format: schema
      ? { type: 'json_schema' as const, json_schema: { name: 'response', strict: true, schema } }
      : { type: 'json_object' as const },
  }),

  local: (schema: JsonRecord | undefined) => ({ schema }),
};
