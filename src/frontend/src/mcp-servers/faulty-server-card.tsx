/*
 * Shows a server whose manifest cannot be used, with its id as title, the fault as brief and its
 * path below. It offers no buttons, since the remedy is to edit the file outside the app.
 */
import { Code } from '#lib/ui/code.js';
import type { FaultyServer } from '#shared/agents/mcp-servers.js';
import { ServerCard } from './server-card.js';
import { StateMark } from './state-mark.js';

/** A server that cannot be used until somebody has mended its `mcp.json`. */
export function FaultyServerCard({ server: { id, path, fault } }: { server: FaultyServer }) {
  return (
    <ServerCard
      mark={<StateMark state="ended" />}
      title={id}
      brief={<p className="text-bad">Its mcp.json cannot be used • {fault}</p>}
    >
      <p className="text-ink-faint text-sm">
        Path: <Code>{path}</Code>
      </p>
      <p className="text-ink-soft text-sm">
        Mend the file in any text editor. The server shows here as soon as it can be used.
      </p>
    </ServerCard>
  );
}
