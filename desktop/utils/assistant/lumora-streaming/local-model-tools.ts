import { filterV1ToolNames } from '../../../config/v1-execution-policy.js';
import { createDefaultSettings } from '../../../settings/default-settings.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import type { StreamTurnOptions } from './turn-types.js';

/** More tools than these would fill a small model's context. */
export const MAX_LOCAL_TOOLS = 20;

export const DEFAULT_LOCAL_TOOLS: readonly string[] = createDefaultSettings('').localModelTools;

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
