/*
 * Holds the shape and the empty start of both forms for a new server, and turns a filled command
 * form into the request that creates it.
 */
import type { CommandServerRequest, RemoteServerRequest } from '#shared/agents/mcp-servers.js';
import { readTypedPath } from '#shared/texts/typed-path.js';

/** What the form for a new server holds, before it is sent. */

export type NewCommandServer = {
  name: string;
  command: string;
  argumentLines: string;
  variables: { name: string; value: string }[];
  description: string;
};

export type NewRemoteServer = Required<Omit<RemoteServerRequest, 'auth'>>;

const VERSION = '1.0.0';

export const EMPTY_COMMAND_SERVER: NewCommandServer = {
  name: '',
  command: '',
  argumentLines: '',
  variables: [],
  description: '',
};

export const EMPTY_REMOTE_SERVER: NewRemoteServer = { name: '', url: '', description: '', version: VERSION };

export function toCommandRequest({
  command,
  argumentLines,
  variables,
  ...server
}: NewCommandServer): CommandServerRequest {
  // Rows with a blank name are dropped, even if they have a value, and values are not trimmed. If
  // two rows share a name, the later one wins in `Object.fromEntries`. With no row left, the
  // request has no `env` at all.
  const named = variables.map(({ name, value }) => [name.trim(), value]).filter(([name]) => name);
  return {
    ...server,
    command: readTypedPath(command),
    version: VERSION,
    args: argumentLines
      .split('\n')
      .map((line) => line.trim())
      .filter(Boolean),
    ...(named.length > 0 && { env: Object.fromEntries(named) }),
  };
}
