import type { Tool } from '@anthropic-ai/sdk/resources/messages';
import type { FunctionDeclaration } from '@google/genai';
import type { ChatCompletionFunctionTool } from 'openai/resources/chat/completions';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

/** A tool as the whole system describes it, whoever runs it. */
export type ToolDefinition = {
  name: string;
  description?: string;
  /** The JSON schema of its arguments. */
  parameters?: JsonRecord;
  /** The user's MCP server that offers it; none for the application's own. */
  server?: string;
};

/** One tool with another name makes a provider refuse the whole request. */
const SAFE_TOOL_NAME = /^[A-Za-z0-9_-]{1,128}$/;
const MAX_OPENAI_NAME_LENGTH = 64;
/** Takes the dots and colons that names from outside servers may hold. */
const GEMINI_TOOL_NAME = /^[A-Za-z_][A-Za-z0-9_.:-]{0,127}$/;

/** Every provider takes such a name. */
function isSafeToolName(name: unknown): name is string {
  return typeof name === 'string' && SAFE_TOOL_NAME.test(name);
}

function isOpenAIToolName(name: string): boolean {
  return isSafeToolName(name) && name.length <= MAX_OPENAI_NAME_LENGTH;
}

/**
 * A call as it goes back to its provider. Models also call what nobody has offered, and under a name that no tool can have
 * the provider refuses to hear that it does not exist.
 */
export function withSendableName<Call extends { name: string }>(call: Call): Call {
  if (SAFE_TOOL_NAME.test(call.name)) return call;
  const name = call.name.replace(/[^A-Za-z0-9_-]/g, '_').slice(0, MAX_OPENAI_NAME_LENGTH);
  return { ...call, name };
}

export function convertToolsToAnthropic(tools: ToolDefinition[]): Tool[] {
  return tools.flatMap(({ name, description, parameters }) => {
    if (!isSafeToolName(name) || !isRecord(parameters)) return [];
    parameters.type ||= 'object';
    return [{ name, description: description ?? '', input_schema: parameters as Tool.InputSchema }];
  });
}

/** Also the form of xAI. */
export function convertToolsToOpenAI(tools: ToolDefinition[]): ChatCompletionFunctionTool[] {
  return tools
    .filter(({ name }) => isOpenAIToolName(name))
    .map(({ name, description, parameters }) => ({
      type: 'function',
      function: { name, description, parameters },
    }));
}

/**
 * The schemas go as the JSON schema that they are: the provider's own form has no `$ref`, and takes `anyOf` only where
 * nothing stands beside it.
 */
export function convertToolsToGemini(tools: ToolDefinition[]): FunctionDeclaration[] {
  return tools
    .filter(({ name }) => GEMINI_TOOL_NAME.test(name))
    .map(({ name, description, parameters }) => ({
      name,
      description,
      // A tool without arguments needs none, and the provider has refused schemas without properties.
      ...(hasProperties(parameters) && { parametersJsonSchema: parameters }),
    }));
}

function hasProperties(parameters: JsonRecord | undefined): boolean {
  return Object.keys(recordOf(parameters?.properties)).length > 0;
}
