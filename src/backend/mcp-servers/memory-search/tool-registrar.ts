import type { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import type { CallToolResult } from '@modelcontextprotocol/sdk/types.js';
import { z } from 'zod';
import type { DebugLog } from '#base/debug-log.js';
import { runAs } from '#store/privacy/audience.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { handleToolError } from './stdio-server.js';

/** Arguments that do not fit the input are refused before the tool runs. */
export type AddTool = <Input extends z.ZodRawShape>(
  name: string,
  description: string,
  input: Input,
  run: (args: z.output<z.ZodObject<Input>>) => Promise<string | CallToolResult>,
) => void;

/** Every memory that is shared, in the order of the store, as it is on disk now. */
export type ReadMemories = () => Promise<StoredEntry[]>;

/** A tool that fails tells the agent why, and the server goes on. */
export function createToolRegistrar(server: McpServer, logEvent: DebugLog): AddTool {
  return (name, description, input, run) => {
    const inputSchema: z.ZodObject = z.object(input);
    server.registerTool(name, { description, inputSchema }, async (args) => {
      try {
        // The library has parsed them with the very schema that gives them their type.
        const answer = await runAs('outside', () => run(args as Parameters<typeof run>[0]));
        return typeof answer === 'string' ? { content: [{ type: 'text', text: answer }] } : answer;
      } catch (error) {
        logEvent('a tool failed');
        return handleToolError(error);
      }
    });
  };
}
