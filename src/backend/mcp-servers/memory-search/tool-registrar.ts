import type { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import type { CallToolResult } from '@modelcontextprotocol/sdk/types.js';
import { z } from 'zod';
import type { DebugLog } from '#base/debug-log.js';
import { runAs } from '#store/privacy/audience.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { handleToolError } from './stdio-server.js';
import { takePart } from './take-part.js';

/** Arguments that do not fit the input are refused before the tool runs. */
export type AddTool = <Input extends z.ZodRawShape>(
  name: string,
  description: string,
  input: Input,
  run: (args: z.output<z.ZodObject<Input>>) => Promise<string | CallToolResult>,
) => void;

/** Every memory that is shared, in the order of the store, as it is on disk now. */
export type ReadMemories = () => Promise<readonly StoredEntry[]>;

/** By these, agents know that they need not ask their user before each call. */
const READS_ONLY = { readOnlyHint: true, openWorldHint: false };

const part = z.number().int().min(1).default(1).describe('Long answers come in parts');

/** A tool that fails tells the agent why, and the server goes on. While there is a problem, each of them fails of it. */
export function createToolRegistrar(
  server: McpServer,
  logEvent: DebugLog,
  findProblem: () => Promise<string | undefined>,
): AddTool {
  return (name, description, input, run) => {
    const inputSchema: z.ZodObject = z.object({ ...input, part });
    server.registerTool(name, { description, inputSchema, annotations: READS_ONLY }, async (args) => {
      try {
        const problem = await findProblem();
        if (problem) throw new Error(problem);
        // The library has parsed them with the very schema that gives them their type.
        const answer = await runAs('outside', () => run(args as Parameters<typeof run>[0]));
        if (typeof answer !== 'string') return answer;
        return { content: [{ type: 'text', text: takePart(answer, Number(args.part)) }] };
      } catch (error) {
        logEvent('a tool failed');
        return handleToolError(error);
      }
    });
  };
}
