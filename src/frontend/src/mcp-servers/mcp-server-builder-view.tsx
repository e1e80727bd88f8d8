import { type ServerListAnswer, toMcpServerId } from '../../../shared/mcp-servers.js';
import type { BuilderKind } from '../ai-builders/builder-kind.js';
import { BuilderScreen } from '../ai-builders/builder-screen.js';
import { loadAnswer } from '../lib/use-answer.js';
import { USER_SERVERS } from './use-mcp-servers.js';

const MCP_SERVERS: BuilderKind = {
  path: 'mcp-server-builders',
  nameField: 'serverName',
  title: 'MCP Server Builder',
  description: 'Create custom MCP Servers with AI assistance',
  backLabel: 'Back to MCP Servers',
  hint: 'Start building your custom MCP Server by creating a new session and describing what you want to build.',
  namePlaceholder: 'Enter MCP Server name...',
  findBuilt: async (name) => {
    const { servers } = await loadAnswer<ServerListAnswer>(USER_SERVERS);
    return servers.find(({ id }) => id === toMcpServerId(name));
  },
  messagePlaceholder: 'Describe the MCP Server you want to build...',
  describeArguments: (args) => JSON.stringify(args ?? {}, null, 2),
};

export function McpServerBuilderView({ onBack }: { onBack: () => void }) {
  return <BuilderScreen kind={MCP_SERVERS} onBack={onBack} />;
}
