/*
 * Starts the installation of a server's packages and lets a client follow it through its log. The
 * POST waits only until the installer has a log path, answers with it and leaves the rest to run
 * as an errand. The GET reads the log file anew at each request, so a client can poll it while npm
 * is still writing.
 */
import { join } from 'node:path';
import { Router } from 'express';
import { readIfPresent } from '#base/files/json-file.js';
import type { InstallationLog } from '#shared/agents/mcp-servers.js';
import {
  createDependencyInstaller,
  INSTALL_LOG,
} from '../../utils/tools/mcp-servers/dependency-installer.js';
import type { UserServers } from '../../utils/tools/mcp-servers/user-servers.js';
import type { McpManagementContext } from './mcp-management-context.js';
import { requireServerDir } from './named-server.js';

export function createInstallationRoutes(
  { KESTRELBAY_ROOT, debugLog, errands }: McpManagementContext,
  servers: UserServers,
) {
  const installer = createDependencyInstaller({ servers, debugLog });

  return Router()
    .post('/mcp-server-install/:serverId', async (req, res) => {
      const { serverId } = req.params;
      const serverDir = requireServerDir(KESTRELBAY_ROOT, serverId, 'package.json');
      // The promise for the end comes inside an object because awaiting it directly would hold the
      // answer back until the installation is over.
      const { logPath, end } = await installer.install(serverId, serverDir);
      const errand = `mcp-install/${serverId}`;
      void errands
        .run(errand, () => end)
        .catch(() => {
          // The windows are told why.
        });
      const answer = Promise.resolve({ success: true, message: 'Installation started', logPath });
      await errands.respond(req, res, { errand, answer });
    })

    .get('/mcp-server-install-log/:serverId', async ({ params: { serverId } }, res) => {
      // Matches built-in and built-in:memory, but not built-in-x, which is looked up like any
      // other folder.
      if (/^built-in(:|$)/.test(serverId)) {
        const note = 'Built-in servers do not require dependency installation';
        res.json({ success: true, log: '', exists: false, note } satisfies InstallationLog);
        return;
      }
      // A missing log reads as null and gives exists false; a log that is there but still empty
      // gives exists true.
      const log = await readIfPresent(join(requireServerDir(KESTRELBAY_ROOT, serverId), INSTALL_LOG));
      res.json({ success: true, log: log ?? '', exists: log !== null } satisfies InstallationLog);
    });
}
