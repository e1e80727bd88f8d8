import { filterV1ToolNames } from '../../../config/v1-execution-policy.js';
import { createDefaultSettings } from '../../../settings/default-settings.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import { findBuiltInTool } from '../../tools/catalogue/built-in-tools.js';
import type { StreamTurnOptions } from './turn-types.js';

/** More tools than these would fill a small model's context. */
export const MAX_LOCAL_TOOLS = 20;

export const DEFAULT_LOCAL_TOOLS: readonly string[] = createDefaultSettings('').localModelTools;

/** The usual ones serve chats on the canvas. Of those, she has two. */
const DEFAULT_LUMORA_TOOLS: readonly string[] = [
  'memory-search',
  'read_memory',
  'search_global_chats',
  'search_self_memory',
  'keystone-list',
  'kestrelbay_help_search',
  'get_timeline',
  'list-notebook-pages',
  'read-notebook-page',
  'search-notebook-pages',
];

/**
 * The names of what a local model may call as Lumora: the user's choice for local models and, since that has none of
 * them, her own tools for the screen.
 */
export function listLumoraLocalTools(savedToolNames: string[], screenToolNames: string[]): string[] {
  const isUsual = savedToolNames.length === 0 || nameTools(savedToolNames) === nameTools(DEFAULT_LOCAL_TOOLS);
  return [...(isUsual ? DEFAULT_LUMORA_TOOLS : savedToolNames), ...screenToolNames];
}

/** In one order, without names that no tool has. */
function nameTools(names: readonly string[]): string {
  return names
    .filter((name) => findBuiltInTool(name))
    .sort()
    .join();
}

/** Those that the user has chosen for local models. An empty choice stands for the one that the settings begin with. */
export function selectLocalModelTools(tools: ToolDefinition[], savedToolNames: string[]): ToolDefinition[] {
  const chosen = filterV1ToolNames(savedToolNames).slice(0, MAX_LOCAL_TOOLS);
  const offered = savedToolNames.length > 0 ? chosen : DEFAULT_LOCAL_TOOLS;
  return tools.filter(({ name }) => offered.includes(name));
}

/** Leaves a turn only these. A model may call tools that it was never offered, so the others are refused too. */
export function offerLocalTools(turn: StreamTurnOptions, savedToolNames: string[]): StreamTurnOptions {
  const tools = selectLocalModelTools(turn.tools, savedToolNames);
  return {
    ...turn,
    tools,
    async onSpecialTool(name, args) {
      const isOffered = tools.some((tool) => tool.name === name);
      if (!isOffered) return { resultText: `${name} may not be used here`, isError: true };
      return (await turn.onSpecialTool?.(name, args)) ?? null;
    },
  };
}
