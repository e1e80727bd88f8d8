import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { StdioServerTransport } from '@modelcontextprotocol/sdk/server/stdio.js';

/**
 * Offers tools over standard input and output until the program that started this one leaves. A tool's `run` answers a
 * text, or data that goes out as JSON.
 */
export async function serveTools(name, tools) {
  const server = new McpServer({ name, version: '0.1.0' });
  for (const { name, description, inputSchema = {}, writes = false, run } of tools) {
    const annotations = { readOnlyHint: !writes };
    server.registerTool(name, { description, inputSchema, annotations }, async (args) => {
      const answer = await run(args);
      const text = typeof answer === 'string' ? answer : JSON.stringify(answer);
      return { content: [{ type: 'text', text }] };
    });
  }
  await server.connect(new StdioServerTransport());
}
