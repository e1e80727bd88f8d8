import { Circle } from 'lucide-react';
import type { ServerStatusAnswer } from '../../../shared/mcp-servers.js';
import { classNames } from '../lib/class-names.js';
import { ServerCard } from './server-card.js';
import { ServerTools } from './server-tools.js';

export function BuiltInCard({ running, pid }: ServerStatusAnswer['builtIn']) {
  return (
    <ServerCard
      mark={<Circle aria-hidden className={classNames(running ? 'fill-current text-good' : 'text-bad')} />}
      title="Built-in: Memory Search"
      brief={running ? `Running (PID: ${pid ?? 'N/A'})` : 'Stopped'}
    >
      <ServerTools serverId="built-in" isRunning={running} />
    </ServerCard>
  );
}
