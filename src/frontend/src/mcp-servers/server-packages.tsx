/*
 * Shows whether a server's packages are installed and lets the user install them, for the first
 * time or again. The server's own packages value decides the wording, while usePackageInstallation
 * supplies the log, the busy state and what the button does.
 */
import { Button } from '#lib/ui/button.js';
import { LogLines } from '#lib/ui/log-lines.js';
import { ServerSection } from './server-section.js';
import type { UserServer } from './use-mcp-servers.js';
import { usePackageInstallation } from './use-package-installation.js';

/** What a server needs of others before it can run. Those that the builder writes always need some. */
export function ServerPackages({ server }: { server: UserServer }) {
  const { log, isInstalling, install } = usePackageInstallation(server);
  // Any value other than "missing" is worded as installed.
  const isMissing = server.packages === 'missing';
  // While an installation runs, the label says so whatever the state of the packages. The log
  // appears once it has text, cut into one entry for each line.
  return (
    <ServerSection
      title="Packages"
      action={
        <Button
          look={isMissing ? 'primary' : 'secondary'}
          size="small"
          isBusy={isInstalling}
          onClick={install}
        >
          {isInstalling ? 'Installing…' : isMissing ? 'Install Packages' : 'Install Again'}
        </Button>
      }
    >
      <p className="text-ink-faint text-sm">
        {isMissing
          ? 'This server needs packages that are not installed yet. It cannot start without them.'
          : 'Installed. Install them again when the server has come to need others.'}
      </p>
      {log && <LogLines label="Installation" lines={log.split('\n').map((text) => ({ text }))} />}
    </ServerSection>
  );
}
