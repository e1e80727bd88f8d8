/*
 * Shows one installed server as a card that can be opened: its state, tools and command in brief,
 * with consent, packages, variables and facts inside. `describeStatus` boils the server's flags
 * down to one status, and the mark, the text and the choice of button follow from that together
 * with the consent. The buttons act through `useServerCommands`, which reloads the server lists
 * afterwards, so the card changes when new props arrive.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { LogLines } from '#lib/ui/log-lines.js';
import { openExternalLink } from '#lib/window/open-external-link.js';
import type { ServerToolsAnswer } from '#shared/agents/mcp-servers.js';
import { ConsentSection } from './consent-section.js';
import { EnvironmentVariables } from './environment-variables.js';
import { explainEnd } from './explain-end.js';
import { readTools, toolsPath } from './read-tools.js';
import { ServerCard } from './server-card.js';
import { ServerFacts } from './server-facts.js';
import { ServerPackages } from './server-packages.js';
import { ServerSection } from './server-section.js';
import { ServerTools } from './server-tools.js';
import { type ServerState, StateMark } from './state-mark.js';
import { StoredInstructions } from './stored-instructions.js';
import { ToolNames } from './tool-names.js';
import type { UserServer } from './use-mcp-servers.js';
import { useServerCommands } from './use-server-commands.js';

/**
 * The action goes by rank: without a granted consent it is the enable button, then "Sign in" if
 * there is an address for it, then "Try again" if the server has ended. A server that simply runs
 * gets none. The last words are explained in the brief only for an enabled server that ended,
 * while the open card lists them for one that is disabled, too.
 */
export function UserServerCard({ server }: { server: UserServer }) {
  const { id, name, version, description, transport, url, command, args, running, started, lastWords } =
    server;
  // Tools are asked for only while the server runs; a null address asks for nothing. When it
  // starts, `running` turns true and the request follows.
  const tools = useAnswer<ServerToolsAnswer>(running ? toolsPath(id) : null);
  const status = describeStatus(server);
  return (
    <ServerCard
      mark={<StateMark state={status.state} />}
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
          {lastWords && status.state === 'ended' && <p>{explainEnd(lastWords)}</p>}
          <ToolNames tools={readTools(tools.data)} />
          {url && <p className="truncate">{url}</p>}
          {transport === 'command' && command && (
            <p className="truncate font-mono text-xs [font-variant-ligatures:none]">
              {[command, ...args].join(' ')}
            </p>
          )}
        </>
      }
      action={
        server.consent !== 'granted' ? (
          <EnableButton server={server} />
        ) : server.signInAddress ? (
          <Button size="small" onClick={() => openExternalLink(server.signInAddress!)}>
            Sign in
          </Button>
        ) : (
          status.state === 'ended' && <TryAgainButton server={server} />
        )
      }
    >
      <ConsentSection server={server} />
      {/* A server that was started anew may offer other tools, and some list them only after the sign-in. */}
      {running && <ServerTools key={`${started} ${server.signInAddress}`} serverId={id} isRunning />}
      {lastWords && !running && (
        <ServerSection title="What it wrote before it ended">
          <LogLines label="Last output" lines={lastWords.split('\n').map((text) => ({ text }))} />
        </ServerSection>
      )}
      {server.packages && <ServerPackages server={server} />}
      <EnvironmentVariables serverId={id} isRunning={running} />
      <ServerFacts server={server} />
      <details className="text-sm">
        <summary className="cursor-pointer text-ink-soft">For developers</summary>
        <div className="mt-3">
          <StoredInstructions serverId={id} />
        </div>
      </details>
    </ServerCard>
  );
}

/** The question that it asks tells what the server runs. An open card has the same button beside its reasons. */
function EnableButton({ server }: { server: UserServer }) {
  // `isBusy` locks the button while a command runs, so that a second click cannot raise the
  // question or post the consent again.
  const { isBusy, enableLabel, enable } = useServerCommands(server);
  return (
    <Button size="small" className="group-data-open:hidden" disabled={isBusy} onClick={enable}>
      {isBusy ? 'Working…' : enableLabel}
    </Button>
  );
}

/**
 * Shown only for a server whose consent is granted but which does not run. `startAgain` reads the
 * manifest once more, so the user may still be asked here if the consent has gone stale in the
 * meantime.
 */
function TryAgainButton({ server }: { server: UserServer }) {
  const { isBusy, startAgain } = useServerCommands(server);
  return (
    <Button size="small" disabled={isBusy} onClick={startAgain}>
      {isBusy ? 'Starting…' : 'Try again'}
    </Button>
  );
}

/**
 * `state` is more than the colour of the mark: 'ended' also brings up "Try again" and the
 * explanation of the last words.
 */
type Status = { state: ServerState; text: string; hue: string };

/**
 * The first match wins, so the order is part of the rule. Whether the server runs is settled
 * first; the consent is looked at only for one that does not.
 */
function describeStatus({ running, isStarting, isSilent, signInAddress, consent }: UserServer): Status {
  // Before the other running cases, since this is the one in which the user has to act. A server
  // that is both silent and waiting for a sign-in is shown as waiting.
  if (running && signInAddress) {
    return { state: 'starting', text: 'Enabled • Waits for you to sign in in your browser', hue: 'text-sun' };
  }
  if (running && isSilent) {
    return { state: 'starting', text: 'Enabled • Running, but it has not answered yet', hue: 'text-sun' };
  }
  // Must stand before the plain running case below, which would otherwise report a server as ready
  // while it is still starting.
  if (running && isStarting) return { state: 'starting', text: 'Enabled • Starting…', hue: 'text-sun' };
  if (running) return { state: 'running', text: 'Enabled • Running', hue: 'text-good' };
  // Allowed to run and yet not running: it ended or never came up.
  if (consent === 'granted') return { state: 'ended', text: 'Enabled • Not running', hue: 'text-sun' };
  if (consent === 'stale') {
    return {
      state: 'off',
      text: 'Disabled • This server changed what it runs — re-enable to allow it',
      hue: 'text-bad',
    };
  }
  // What is left does not run and has a consent that is neither granted nor stale.
  return { state: 'off', text: 'Discovered • Not enabled', hue: 'text-sun' };
}
