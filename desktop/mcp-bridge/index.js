/**
 * Lets a coding assistant search the user's memories. The assistant starts this file itself, with whatever runtime
 * it finds, so it is plain JavaScript that needs no build. It speaks MCP over standard input and output.
 */
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, parse } from 'node:path';
import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { StdioServerTransport } from '@modelcontextprotocol/sdk/server/stdio.js';
import { z } from 'zod';

const server = new McpServer({ name: 'kestrelbay', version: '0.1.0' });

server.registerTool(
  'search-memories',
  {
    description:
      'Searches the memories that the user keeps in Kestrelbay: earlier conversations, notes and documents. Answers a JSON list, best match first.',
    inputSchema: {
      query: z.string().min(1).describe('What to look for, in plain words'),
      max: z.number().int().min(1).max(50).default(10).describe('Most results to return'),
    },
    annotations: { readOnlyHint: true },
  },
  async ({ query, max }) => {
    const parameters = new URLSearchParams({ q: query, max: String(max) });
    return { content: [{ type: 'text', text: await callApi(`/api/memory-search?${parameters}`) }] };
  },
);

await server.connect(new StdioServerTransport());

/** Asks the running application. What is thrown here reaches the assistant as a failed tool call. */
async function callApi(path) {
  const { port, token } = await findApplication();
  const response = await fetch(`http://127.0.0.1:${port}${path}`, {
    headers: {
      'x-kestrelbay-auth': token,
      'x-kestrelbay-actor': 'llm-agent',
      'x-kestrelbay-agent-source': 'mcp-bridge',
    },
  }).catch(() => {
    throw new Error('Kestrelbay is not running');
  });
  const text = await response.text();
  if (!response.ok) throw new Error(`Kestrelbay answered ${response.status}: ${text}`);
  return text;
}

/** Port and token are new at every start of the application, so they are read anew for every call. */
async function findApplication() {
  const logsDir = join(dataRoot(), 'logs');
  try {
    const [port, token] = await Promise.all(
      ['server-port', 'server-auth'].map((name) => readFile(join(logsDir, name), 'utf8')),
    );
    return { port: port.trim(), token: token.trim() };
  } catch {
    throw new Error('Kestrelbay is not running');
  }
}

/** The same rule as in the application, `src/backend/base/paths/data-root.ts`. */
function dataRoot() {
  const home = homedir();
  return (
    process.env.KESTRELBAY_DATA_ROOT?.trim() ||
    join(process.platform === 'win32' ? parse(home).root : home, 'Kestrelbay')
  );
}
