/*
 * Fits the general `BuilderScreen` to MCP servers: one constant holds the words it shows and the
 * functions by which it finds the built server, names a written file and prints the arguments of a
 * tool call.
 */
import { loadAnswer } from '#lib/server/use-answer.js';
import { type ServerListAnswer, toMcpServerId } from '#shared/agents/mcp-servers.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import type { BuilderKind } from '../ai-builders/builder-kind.js';
import { BuilderScreen } from '../ai-builders/builder-screen.js';
import { USER_SERVERS } from './use-mcp-servers.js';

const MCP_SERVERS: BuilderKind = {
  path: 'mcp-server-builders',
  nameField: 'serverName',
  title: 'MCP Server Builder',
  description: 'Create custom MCP Servers with AI assistance: say what your models should be able to do.',
  backLabel: 'Back to MCP Servers',
  hint: 'Start building your custom MCP Server by creating a new session and describing what you want to build.',
  namePlaceholder: 'Enter MCP Server name...',
  wish: {
    label: 'What should your models be able to do?',
    placeholder: 'Look up whether there will be frost tonight, and when it is dry enough to plant',
  },
  // Looks for the typed name by the id made from it, since the list is matched by id. Gives
  // undefined while no such server is listed.
  findBuilt: async (name) => {
    const { servers } = await loadAnswer<ServerListAnswer>(USER_SERVERS);
    return servers.find(({ id }) => id === toMcpServerId(name));
  },
  messagePlaceholder: 'Describe the MCP Server you want to build...',
  // Only a result of `mcp-write-file` names a file. Both separators are cut at, so
  // `tides\index.js` and `tides/index.js` each give `index.js`.
  findWrittenFile: (toolName, result) =>
    toolName === 'mcp-write-file' && isRecord(result) ? textOf(result.path).split(/[/\\]/).at(-1) : undefined,
  // A call without arguments is shown as `{}`.
  describeArguments: (args) => JSON.stringify(args ?? {}, null, 2),
};

export function McpServerBuilderView({ onBack }: { onBack: () => void }) {
  return <BuilderScreen kind={MCP_SERVERS} onBack={onBack} />;
}
