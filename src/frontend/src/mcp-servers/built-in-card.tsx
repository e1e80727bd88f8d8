/*
 * Turns the status of the built-in server into a card with a brief such as `Running (PID: 412)`,
 * or `N/A` for a running server without a pid.
 */
import type { ServerStatusAnswer } from '#shared/agents/mcp-servers.js';
import { ServerCard } from './server-card.js';
import { ServerTools } from './server-tools.js';
import { StateMark } from './state-mark.js';

export function BuiltInCard({ running, pid }: ServerStatusAnswer['builtIn']) {
  return (
    <ServerCard
      mark={<StateMark state={running ? 'running' : 'ended'} />}
      title="Built-in: Memory Search"
      brief={running ? `Running (PID: ${pid ?? 'N/A'})` : 'Stopped'}
    >
      <ServerTools serverId="built-in" isRunning={running} />
    </ServerCard>
  );
}
