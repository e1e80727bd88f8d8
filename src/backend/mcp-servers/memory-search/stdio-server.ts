import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { StdioServerTransport } from '@modelcontextprotocol/sdk/server/stdio.js';
import type { CallToolResult } from '@modelcontextprotocol/sdk/types.js';

/** `instructions` are what an agent reads of the server before it looks for a tool. */
export function createStdioServer(name: string, version = '1.0.0', instructions?: string): McpServer {
  return new McpServer({ name, version }, { instructions });
}

/** Serves on this process's standard input and output, which nothing else may use from then on. */
export async function runStdioServer(server: McpServer): Promise<void> {
  await server.connect(new StdioServerTransport());
  console.error('MCP Server running on stdio');
}

export async function createAndRunStdioServer(
  name: string,
  version: string,
  registerTools: (server: McpServer) => void,
  instructions?: string,
): Promise<void> {
  const server = createStdioServer(name, version, instructions);
  registerTools(server);
  await runStdioServer(server);
}

export function handleToolError(error: unknown): CallToolResult {
  const message = error instanceof Error ? error.message : 'An unknown error occurred';
  return { content: [{ type: 'text', text: `Error: ${message}` }], isError: true };
}
