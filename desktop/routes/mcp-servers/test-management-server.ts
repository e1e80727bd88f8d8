import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeEach } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import type { SettingsValues } from '../../settings/settings.js';
import { stopUserMcpServer } from '../../utils/tools/mcp-servers/run-server.js';

/** A server that runs a script of its own folder. */
export const scriptServer = { name: 'Script', version: '1', entry: 'index.js' };

/** The whole application, where each test begins without servers of the user. */
export async function startManagementServer(settings: Partial<SettingsValues> = {}) {
  const api = await startTestServer({ settings });
  const serversDir = join(api.profileDir, 'mcp-servers');
  beforeEach(() => rm(serversDir, { recursive: true, force: true }));
  afterAll(() => {
    for (const handle of api.host.state.userMcpServers.values()) stopUserMcpServer(handle);
  });

  /** Puts a folder there as a user would. */
  async function addFolder(id: string, files: Record<string, string | object>): Promise<string> {
    const folder = join(serversDir, id);
    await mkdir(folder, { recursive: true });
    for (const [name, content] of Object.entries(files)) {
      await writeFile(join(folder, name), typeof content === 'string' ? content : JSON.stringify(content));
    }
    return folder;
  }

  /** As the list shows it. */
  async function readServer(id: string) {
    const { body } = await api.get('/mcp-server-list-user');
    return body.servers.find((server: { id: string }) => server.id === id);
  }

  return { ...api, serversDir, addFolder, readServer };
}
