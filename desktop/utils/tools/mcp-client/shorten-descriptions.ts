import { shortenText } from '#shared/texts/cut-text.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';

/** Some models take no tool with a description beyond 1024 characters. */
const MAX_LENGTH = 1000;

/** Every request carries all tools, so the user would pay for a manual in a description with each message. */
export function shortenDescriptions(tool: ToolDefinition): ToolDefinition {
  return JSON.parse(JSON.stringify(tool), (key, value) =>
    key === 'description' && typeof value === 'string' ? shortenText(value, MAX_LENGTH) : value,
  );
}
