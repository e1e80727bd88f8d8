import { useEffect, useMemo } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Notice } from '#lib/ui/notice.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import type { ServerToolsAnswer, TakenTool } from '#shared/agents/mcp-servers.js';
import { type ListedTool, readTools, toolsPath } from './read-tools.js';
import { ServerSection } from './server-section.js';
import { reloadServers } from './use-mcp-servers.js';

export function ServerTools({ serverId, isRunning }: { serverId: string; isRunning: boolean }) {
  const { data, error, isLoading, reload } = useAnswer<ServerToolsAnswer>(toolsPath(serverId));
  const tools = useMemo(() => readTools(data), [data]);
  const taken = data && 'success' in data ? (data.takenTools ?? []) : [];
  const rivals = countRivals(taken);
  // It may have ended since the list was read, which then tells why.
  useEffect(() => {
    if (error) void reloadServers();
  }, [error]);

  return (
    <ServerSection title="Available Tools">
      {isLoading && <LoadingState label="Loading tools..." />}
      {error && (
        <ErrorState
          title="The tools could not be listed"
          message={`${error}. A server that is downloaded when it first starts may need a minute.`}
          onRetry={reload}
        />
      )}
      {data !== null && tools.length === 0 && (
        <p className="text-ink-faint text-sm">
          {isRunning
            ? 'No tools available or server does not support tool listing yet.'
            : 'Tool listing will be available after server connects successfully.'}
        </p>
      )}
      {rivals.map(({ server, count }) => (
        <Notice key={server} tone="warning">
          {server} also offers {count === tools.length ? 'all' : `${count} of the ${tools.length}`} tools
          below, and models are answered there. Disable {server} to have this server asked.
        </Notice>
      ))}
      <ul className="flex flex-col gap-2">
        {tools.map((tool, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: nothing keeps a server from giving two tools one name
          <Tool key={index} tool={tool} taken={taken.find(({ name }) => name === tool.name)} />
        ))}
      </ul>
    </ServerSection>
  );
}

/** The other servers that answer for this one. */
function countRivals(taken: TakenTool[]): { server: string; count: number }[] {
  const servers = new Set(taken.flatMap(({ server }) => server ?? []));
  return [...servers].map((server) => ({
    server,
    count: taken.filter((tool) => tool.server === server).length,
  }));
}

function Tool({
  tool: { name, description, parameters },
  taken,
}: {
  tool: ListedTool;
  taken: TakenTool | undefined;
}) {
  return (
    <li className="break-words rounded-md border border-line bg-ground px-4 py-3 text-sm">
      <h4 className="font-medium font-mono">{name}</h4>
      {taken && (
        <p className="mt-1 text-sun">
          {taken.server ? `Answered by ${taken.server}` : 'Not offered: Kestrelbay uses this name itself'}
        </p>
      )}
      {description && <p className="mt-1 text-ink-soft">{description}</p>}
      {parameters.length > 0 && (
        <div className="mt-2 text-ink-faint text-xs">
          Parameters:
          <ul className="mt-1 flex flex-col gap-1 pl-3">
            {parameters.map((parameter) => (
              <li key={parameter.name}>
                <span className="font-mono text-good">{parameter.name}</span>
                {parameter.isRequired && <span className="text-bad"> (required)</span>}
                {parameter.type && `: ${parameter.type}`}
                {parameter.description && ` — ${parameter.description}`}
              </li>
            ))}
          </ul>
        </div>
      )}
    </li>
  );
}
