/*
 * Installs a server's packages as an errand on the backend and, once that is done, grants the
 * server consent, which enables it. While the errand runs, its log is fetched again every second
 * for display. The user has to agree before anything starts.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import { confirm } from '#lib/window/confirm.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { InstallationLog } from '#shared/agents/mcp-servers.js';
import type { UserServer } from './use-mcp-servers.js';
import { useServerCommands } from './use-server-commands.js';

const LOG_INTERVAL_MS = 1000;

/** Fetches what the server needs, then starts it. */
export function usePackageInstallation(server: UserServer) {
  const { grantConsent } = useServerCommands(server);
  const id = encodeURIComponent(server.id);
  const installation = useErrand<null>(`mcp-install/${server.id}`, {
    path: `/api/mcp-server-install/${id}`,
    failure: 'The packages were not installed',
    onDone: () => void grantConsent(),
    announce: () => void grantConsent(),
  });
  // A null address until the errand has a start time, so no log is asked for before that. When it
  // stops running the interval goes too, but the address stays.
  const { data } = useAnswer<InstallationLog>(
    installation.startedAt ? `/api/mcp-server-install-log/${id}` : null,
    { everyMs: installation.isRunning ? LOG_INTERVAL_MS : undefined },
  );

  async function install(): Promise<void> {
    const isMeant = await confirm({
      title: `Install the packages of "${server.name}"?`,
      message:
        "npm downloads what the server's package.json names.\n\nThen the server is enabled, and runs on your computer with your user account's access. Only go on if you trust it.",
      confirmLabel: 'Install & Enable',
    });
    // This one question covers the enabling as well: `grantConsent` asks nothing itself.
    if (isMeant) await installation.start();
  }

  return { log: data?.log ?? '', isInstalling: installation.isRunning, install };
}
