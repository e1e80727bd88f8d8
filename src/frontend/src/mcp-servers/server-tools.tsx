/*
 * Lists the tools that a server reports, along with how models get them. One answer carries both:
 * readTools brings the raw list into shape, the offers are read beside it, and the two are matched
 * by position. A failed request also has the list of servers reloaded. Each tool is then drawn by
 * Tool, which holds no state of its own.
 */
import { useEffect, useMemo } from 'react';
import { useShownAnswer } from '#lib/server/save-shown.js';
import { Code } from '#lib/ui/code.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import type { ServerToolsAnswer, ToolOffer } from '#shared/agents/mcp-servers.js';
import { AsksFirst } from './asks-first.js';
import { type ListedTool, readTools, toolsPath } from './read-tools.js';
import { ServerSection } from './server-section.js';
import { reloadServers } from './use-mcp-servers.js';

/**
 * The tools are asked for whether or not the server runs; isRunning only chooses the words for an
 * empty list.
 */
export function ServerTools({ serverId, isRunning }: { serverId: string; isRunning: boolean }) {
  const { data, error, isLoading, reload } = useShownAnswer<ServerToolsAnswer>(toolsPath(serverId));
  // readTools builds new objects on each call, so its result is kept until another answer arrives.
  const tools = useMemo(() => readTools(data), [data]);
  // Narrows the answer to the form that can carry offers. Without them the list is empty, and each
  // tool gets undefined as its offer.
  const offers = data && 'success' in data ? (data.offers ?? []) : [];
  // It may have ended since the list was read, which then tells why.
  useEffect(() => {
    // The effect depends on the error alone, so the same error does not reload the servers again
    // on each render.
    if (error) void reloadServers();
  }, [error]);

  // Before an answer has come the list of tools is empty too, so the check for null keeps the
  // message about missing tools from showing early.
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
      <ul className="flex flex-col gap-2">
        {tools.map((tool, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: nothing keeps a server from giving two tools one name
          <Tool key={index} serverId={serverId} tool={tool} offer={offers[index]} />
        ))}
      </ul>
    </ServerSection>
  );
}

type ToolProps = {
  serverId: string;
  tool: ListedTool;
  /** Missing for a tool of the application itself. */
  offer: ToolOffer | undefined;
};

/**
 * An offeredAs of null means that no model gets the tool, and one that differs from its name is
 * shown as the name models know. asksFirst is compared with undefined because false must still
 * show the control, which gets the server's own name for the tool and not the offered one.
 */
function Tool({ serverId, tool: { name, description, parameters }, offer }: ToolProps) {
  // Parameter names come from the keys of one record, so they cannot repeat and can serve as React
  // keys, unlike the names of tools.
  return (
    <li className="break-words rounded-md border border-line bg-ground px-4 py-3 text-sm">
      <h4 className="font-medium font-mono">{name}</h4>
      {offer?.offeredAs === null && (
        <p className="mt-1 text-sun">Not offered: Kestrelbay lets no model have a tool of this name</p>
      )}
      {offer?.offeredAs && offer.offeredAs !== name && (
        <p className="mt-1 text-ink-faint">
          Models know it as <Code>{offer.offeredAs}</Code>
        </p>
      )}
      {description && <p className="mt-1 text-ink-soft">{description}</p>}
      {offer?.asksFirst !== undefined && (
        <div className="mt-2">
          <AsksFirst serverId={serverId} tool={name} asksFirst={offer.asksFirst} />
        </div>
      )}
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
