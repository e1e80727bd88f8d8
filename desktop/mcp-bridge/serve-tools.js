import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { StdioServerTransport } from '@modelcontextprotocol/sdk/server/stdio.js';
import { z } from 'zod';
import { takePart } from './take-part.js';

/**
 * What calling a tool can do, by which assistants choose whether to ask their user first. Without a word, they take every
 * tool for one that destroys things and talks to strangers.
 */
const EFFECTS = {
  reads: { readOnlyHint: true, openWorldHint: false },
  /** Nothing that was there is lost. */
  adds: { readOnlyHint: false, destructiveHint: false, openWorldHint: false },
  replaces: { readOnlyHint: false, destructiveHint: true, openWorldHint: false },
  /** Something leaves this computer. */
  sends: { readOnlyHint: false, destructiveHint: false, openWorldHint: true },
};

const part = z.number().int().min(1).default(1).describe('Long answers come in parts');

/** `instructions` are all that an assistant reads of a server before it looks for a tool: they say what to begin with. */
export function createToolServer(name, instructions) {
  const server = new McpServer({ name, version: '0.1.0' }, { instructions });

  /**
   * Offers tools over standard input and output until the program that started this one leaves. A tool's `run` answers a
   * text, or data that goes out as JSON.
   */
  async function serve(tools) {
    for (const { name, description, inputSchema = {}, effect = 'reads', run } of tools) {
      const isReading = effect === 'reads';
      const config = {
        description,
        inputSchema: isReading ? { ...inputSchema, part } : inputSchema,
        annotations: EFFECTS[effect],
      };
      server.registerTool(name, config, async ({ part = 1, ...args }) => {
        const text = toText(await run(args));
        return { content: [{ type: 'text', text: isReading ? takePart(text, part) : text }] };
      });
    }
    await server.connect(new StdioServerTransport());
  }

  /** What the program that started this one calls itself; undefined before it has said so. */
  const nameClient = () => server.server.getClientVersion()?.name;

  return { serve, nameClient };
}

function toText(answer) {
  if (typeof answer === 'string') return answer;
  // Some assistants take an answer in JSON for structured data, which must be an object, and refuse a list.
  return JSON.stringify(Array.isArray(answer) ? { results: answer } : answer);
}
