import { mkdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { getActiveDataRoot } from '#base/paths/data-root.js';
import { validatePathSegment } from '#base/paths/path-policy.js';
import { toMcpServerId } from '#shared/agents/mcp-servers.js';
import { isRecord, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { describeParameters, text } from '../catalogue/parameters.js';
import type { UserServers } from '../mcp-servers/user-servers.js';
import type { Builder } from './builder.js';
import { createBuilderChats } from './builder-chats.js';
import { describeMcpServerTask } from './mcp-server-prompt.js';
import { offerBuiltInTools, readNewFile } from './written-file.js';

const UNNAMED = 'Untitled MCP Server';

/** Writes MCP servers. They lie there like any other server of the user, who decides whether one may run. */
export function createMcpServerBuilder(dataRoot: string, servers: Pick<UserServers, 'disable'>): Builder {
  async function prepare(turns: unknown[]) {
    const serversDir = join(getActiveDataRoot(dataRoot), 'mcp-servers');
    await mkdir(serversDir, { recursive: true });
    const serverId = toMcpServerId(readServerName(turns));
    const serverDir = join(serversDir, serverId);

    async function writeServerFile(args: JsonRecord) {
      const { filename, content } = readNewFile(args);
      if (basename(filename) !== filename || filename.includes('..')) {
        throw new Error('Invalid filename: directory traversal not allowed');
      }
      const valid = validatePathSegment(filename);
      if (!valid.ok) throw new Error(`Invalid filename: ${valid.error.message}`);
      // The user has agreed to run the code that was there, not what a model puts in its place.
      await servers.disable(serverId);
      const path = join(serverDir, filename);
      await writeFileAtomic(path, content);
      return {
        success: true,
        message: `File written successfully: ${filename}`,
        path,
        size: content.length,
      };
    }

    return {
      system: describeMcpServerTask({ serversDir, serverDir }),
      tools: [
        ...offerBuiltInTools('web-search', 'fs-read', 'fs-read_json', 'fs-read_csv', 'fs-list'),
        {
          name: 'mcp-write-file',
          description:
            "Writes a file into the MCP server's folder, in place of an older one of that name. The server's name comes from this conversation.",
          parameters: describeParameters(
            {
              filename: text('A plain name, such as "mcp.json", "package.json" or "index.js"'),
              content: text('The whole file'),
            },
            ['filename', 'content'],
          ),
        },
      ],
      ownTools: { 'mcp-write-file': writeServerFile },
    };
  }

  return {
    path: 'mcp-server-builders',
    nameField: 'serverName',
    chats: createBuilderChats({
      dataRoot,
      folderName: 'mcp-server-builders',
      nameField: 'serverName',
      unnamed: UNNAMED,
    }),
    maxOutputTokens: 8000,
    maxCalls: 10,
    joinsMessages: false,
    codeLanguage: 'javascript',
    keepsUnanswered: false,
    missingKeyMessage: 'Anthropic API key required',
    usage: { route: '/api/mcp/builder', feature: 'mcp-server-builder' },
    prepare,
  };
}

function readServerName(turns: unknown[]): string {
  const first = turns.find((turn) => isRecord(turn) && turn.type === 'metadata');
  return textOf(recordOf(recordOf(first).metadata).serverName) || UNNAMED;
}
