import { Diamond } from 'lucide-react';
import { Badge } from '../lib/ui/badge.js';
import { Button } from '../lib/ui/button.js';
import { LogLines } from '../lib/ui/log-lines.js';
import { ConsentSection } from './consent-section.js';
import { EnvironmentVariables } from './environment-variables.js';
import { ServerCard } from './server-card.js';
import { ServerFacts } from './server-facts.js';
import { ServerPackages } from './server-packages.js';
import { ServerSection } from './server-section.js';
import { ServerTools } from './server-tools.js';
import { StoredInstructions } from './stored-instructions.js';
import type { UserServer } from './use-mcp-servers.js';
import { useServerCommands } from './use-server-commands.js';

export function UserServerCard({ server }: { server: UserServer }) {
  const { id, name, version, description, transport, url, command, args, running, started, lastWords } =
    server;
  const status = describeStatus(server);
  return (
    <ServerCard
      mark={<Diamond aria-hidden className="text-sun" />}
      title={name}
      badge={
        <>
          {transport === 'sse' && <Badge tone="local">Remote/SSE</Badge>}
          {transport === 'command' && <Badge tone="info">Command</Badge>}
        </>
      }
      brief={
        <>
          <p className="line-clamp-2 group-data-open:line-clamp-none">
            {[`v${version}`, description].filter(Boolean).join(' • ')}
          </p>
          <p className={status.hue}>{status.text}</p>
          {url && <p className="truncate">{url}</p>}
          {transport === 'command' && command && (
            <p className="truncate font-mono text-xs [font-variant-ligatures:none]">
              {[command, ...args].join(' ')}
            </p>
          )}
        </>
      }
      action={server.consent !== 'granted' && <EnableButton server={server} />}
    >
      <ConsentSection server={server} />
      {/* A server that was started anew may offer other tools. */}
      {running && <ServerTools key={started} serverId={id} isRunning />}
      {lastWords && !running && (
        <ServerSection title="What it wrote before it ended">
          <LogLines label="Last output" lines={lastWords.split('\n').map((text) => ({ text }))} />
        </ServerSection>
      )}
      {server.packages && <ServerPackages server={server} />}
      <EnvironmentVariables serverId={id} isRunning={running} />
      <StoredInstructions serverId={id} />
      <ServerFacts server={server} />
    </ServerCard>
  );
}

/** The question that it asks tells what the server runs. An open card has the same button beside its reasons. */
function EnableButton({ server }: { server: UserServer }) {
  const { isBusy, enableLabel, enable } = useServerCommands(server);
  return (
    <Button size="small" className="group-data-open:hidden" disabled={isBusy} onClick={enable}>
      {isBusy ? 'Working…' : enableLabel}
    </Button>
  );
}

function describeStatus({ running, consent }: UserServer): { text: string; hue: string } {
  if (running) return { text: 'Enabled • Running', hue: 'text-good' };
  if (consent === 'granted') return { text: 'Enabled • Not running', hue: 'text-sun' };
  if (consent === 'stale') {
    return {
      text: 'Disabled • This server changed what it runs — re-enable to allow it',
      hue: 'text-bad',
    };
  }
  return { text: 'Discovered • Not enabled', hue: 'text-sun' };
}
