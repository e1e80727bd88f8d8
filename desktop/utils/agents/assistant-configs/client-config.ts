import type { McpClientConfig } from '#shared/agents/mcp-client-config.js';
import { type BridgeEntry, toArchiveEntry, toStudioEntry } from './bridge-entry.js';
import { findConfigFile, type McpClient } from './client-files.js';
import { writeCommands, writeInstructions } from './client-instructions.js';

/** Under the plain name, Claude Code already knows the bridge that this application registers there by itself. */
const SERVER_KEYS: Record<McpClient, string> = {
  'claude-desktop': 'kestrelbay',
  'claude-code': 'kestrelbay-external',
  cursor: 'kestrelbay-external',
  other: 'kestrelbay-external',
};

const CLAUDE_CODE_HINT =
  'Copy the snippet below, paste it to Claude Code, and ask "Please install this MCP server into my Claude Code config." Accept any permission prompts. Claude Code can edit ~/.claude.json safely — no risk of clobbering your existing config.';

/** Everything that a user needs to connect an MCP client by hand. */
export function describeClientConfig(
  clientName: string,
  entry: BridgeEntry,
  memoryPath: string,
): McpClientConfig {
  const client = isKnown(clientName) ? clientName : 'other';
  const serverKey = SERVER_KEYS[client];
  const { absoluteConfigPath, shorthandPath } = findConfigFile(client);
  const fullFileSnippet = JSON.stringify({ mcpServers: { [serverKey]: entry } }, null, 2);
  const isClaudeCode = client === 'claude-code';
  const studioEntry = toStudioEntry(entry);
  const archiveEntry = toArchiveEntry(entry, memoryPath);
  return {
    client: clientName,
    clientId: entry.env.KESTRELBAY_MCP_CLIENT_ID,
    bridgePath: entry.args[0],
    absoluteConfigPath,
    shorthandPath,
    fullFileSnippet,
    entrySnippet: writeEntry(serverKey, entry),
    // There, the plain name is taken.
    studioSnippet: client === 'claude-desktop' ? '' : writeEntry('kestrelbay', studioEntry),
    commands: client === 'other' ? writeCommands(studioEntry) : [],
    archiveSnippet: archiveEntry ? writeEntry('kestrelbay-archive', archiveEntry) : '',
    targetShapePreview: previewMerge(serverKey),
    // That file holds far more than servers, and pasting over it would lose all of it.
    allowFullFile: !isClaudeCode,
    aiInstallHint: isClaudeCode ? CLAUDE_CODE_HINT : '',
    instructions: writeInstructions(client, { configPath: absoluteConfigPath, serverKey }),
    // The names that older interfaces know.
    installPath: absoluteConfigPath,
    configSnippet: fullFileSnippet,
  };
}

function isKnown(name: string): name is McpClient {
  return Object.hasOwn(SERVER_KEYS, name);
}

function writeEntry(serverKey: string, entry: object): string {
  return `"${serverKey}": ${JSON.stringify(entry, null, 2).replaceAll('\n', '\n  ')}`;
}

function previewMerge(serverKey: string): string {
  return `{
  "mcpServers": {
    "<other-servers-if-any>": { ... },
    "${serverKey}": { ... }
  }
  // other top-level keys, such as "preferences", stay untouched
}`;
}
