import type { BuiltInTool } from './built-in-tool.js';
import { describeParameters } from './parameters.js';

export const catalogueTools: BuiltInTool[] = [
  {
    name: 'list-available-tools',
    description: 'Lists every tool there is, also those of MCP servers.',
    parameters: describeParameters({}),
    needsYes: false,
    async run(_args, { getAllAvailableTools, debugLog }) {
      const tools = await getAllAvailableTools(debugLog);
      return {
        tools: tools.map(({ name, description }) => ({ name, description })),
        total: tools.length,
      };
    },
  },
];
