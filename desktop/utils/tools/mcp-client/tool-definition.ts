import { shortenText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import type { DescribedTool } from './mcp-client.js';

/** Some models take no tool with a description beyond 1024 characters. */
const MAX_LENGTH = 1000;
const MAX_INSTRUCTIONS_LENGTH = 600;
const MAX_TITLE_LENGTH = 60;

/** As models get it. */
export function toDefinition(
  name: string,
  { serverId, server, tool, instructions }: DescribedTool,
): ToolDefinition {
  const title = `“${shortenText(server, MAX_TITLE_LENGTH)}”`;
  const about = instructions
    ? `\n\nOn all tools of ${title}: ${shortenText(instructions, MAX_INSTRUCTIONS_LENGTH)}`
    : '';
  // Two servers may describe theirs in the same words.
  const own = [title, textOf(tool.description)].filter(Boolean).join(': ');
  return {
    name,
    description: shortenText(own, MAX_LENGTH - about.length) + about,
    // Some providers refuse every request with a schema that names no properties, or is of another type.
    parameters: shortenDescriptions({ properties: {}, ...recordOf(tool.inputSchema), type: 'object' }),
    server: serverId,
  };
}

/** Every request carries all tools, so the user would pay for a manual in a description with each message. */
function shortenDescriptions<Schema>(schema: Schema): Schema {
  return JSON.parse(JSON.stringify(schema), (key, value) =>
    key === 'description' && typeof value === 'string' ? shortenText(value, MAX_LENGTH) : value,
  );
}
