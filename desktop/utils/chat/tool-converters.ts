import type { Tool } from '@anthropic-ai/sdk/resources/messages';
import type { FunctionDeclaration, Schema } from '@google/genai';
import type { ChatCompletionFunctionTool } from 'openai/resources/chat/completions';
import { isRecord, type JsonRecord, recordOf } from '../../../src/shared/records.js';

/** A tool as the whole system describes it, whoever runs it. */
export type ToolDefinition = {
  name: string;
  description?: string;
  /** The JSON schema of its arguments. */
  parameters?: JsonRecord;
};

/** One tool with another name makes a provider refuse the whole request. */
const SAFE_TOOL_NAME = /^[A-Za-z0-9_-]{1,128}$/;
const MAX_OPENAI_NAME_LENGTH = 64;

function isSafeToolName(name: unknown): name is string {
  return typeof name === 'string' && SAFE_TOOL_NAME.test(name);
}

export function isOpenAIToolName(name: string): boolean {
  return isSafeToolName(name) && name.length <= MAX_OPENAI_NAME_LENGTH;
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

export function convertToolsToGemini(tools: ToolDefinition[]): FunctionDeclaration[] {
  return declareGeminiFunctions(tools.filter(({ name }) => isSafeToolName(name)));
}

/** Leaves out no tool for its name: Gemini takes dots, which names from outside servers may hold. */
export function declareGeminiFunctions(tools: ToolDefinition[]): FunctionDeclaration[] {
  return tools.map(({ name, description, parameters }) => ({
    name,
    description,
    // The provider reads plain JSON schema here, though its library's type spells the type names in capitals. It has
    // refused schemas without properties, and a tool without arguments needs none.
    ...(hasProperties(parameters) && { parameters: parameters as Schema }),
  }));
}

function hasProperties(parameters: JsonRecord | undefined): boolean {
  return Object.keys(recordOf(parameters?.properties)).length > 0;
}
