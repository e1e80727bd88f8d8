import { join } from 'node:path';
import { Router } from 'express';
import { readIfPresent } from '../../../src/backend/base/files/json-file.js';
import type { InstallationLog } from '../../../src/shared/mcp-servers.js';
import {
  createDependencyInstaller,
  INSTALL_LOG,
} from '../../utils/tools/mcp-servers/dependency-installer.js';
import type { UserServers } from '../../utils/tools/mcp-servers/user-servers.js';
import type { McpManagementContext } from './mcp-management-context.js';
import { requireServerDir } from './named-server.js';

export function createInstallationRoutes(
  { KESTRELBAY_ROOT, debugLog }: McpManagementContext,
  servers: UserServers,
) {
  const installer = createDependencyInstaller({ servers, debugLog });

  return Router()
    .post('/mcp-server-install/:serverId', async ({ params: { serverId } }, res) => {
      const serverDir = requireServerDir(KESTRELBAY_ROOT, serverId, 'package.json');
      const logPath = await installer.install(serverId, serverDir);
      res.json({ success: true, message: 'Installation started', logPath });
    })

    .get('/mcp-server-install-log/:serverId', async ({ params: { serverId } }, res) => {
      if (/^built-in(:|$)/.test(serverId)) {
        const note = 'Built-in servers do not require dependency installation';
        res.json({ success: true, log: '', exists: false, note } satisfies InstallationLog);
        return;
      }
      const log = await readIfPresent(join(requireServerDir(KESTRELBAY_ROOT, serverId), INSTALL_LOG));
      res.json({ success: true, log: log ?? '', exists: log !== null } satisfies InstallationLog);
    });
}
