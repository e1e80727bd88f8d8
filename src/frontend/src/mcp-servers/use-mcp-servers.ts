import { loadAnswer, reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import type { ListedServer, ServerListAnswer, ServerStatusAnswer } from '#shared/agents/mcp-servers.js';

export const USER_SERVERS = '/api/mcp-server-list-user';
const STATUS = '/api/mcp-server-status';
/** Servers start one after another, and end when they like. */
const LOOK_AGAIN_MS = 3000;

/** A server that the user has installed, and what it is doing. */
export type UserServer = ListedServer & { running: boolean; started: string | null };

export function useMcpServers() {
  const list = useAnswer<ServerListAnswer>(USER_SERVERS, { everyMs: LOOK_AGAIN_MS });
  const status = useAnswer<ServerStatusAnswer>(STATUS, { everyMs: LOOK_AGAIN_MS });
  return {
    builtIn: status.data?.builtIn,
    faulty: list.data?.faulty ?? [],
    // Without the status nobody knows which of them run, and "not running" would be a guess.
    servers: list.data && status.data ? joinStatus(list.data, status.data) : null,
    error: list.error ?? status.error,
    isLoading: list.isLoading || status.isLoading,
  };
}

export function reloadServers(): Promise<void> {
  return reloadAnswers(USER_SERVERS, STATUS);
}

/** The server as its manifest stands at this moment: it may have been changed since it was listed. */
export async function readServer({ path }: ListedServer): Promise<ListedServer> {
  const { servers } = await loadAnswer<ServerListAnswer>(USER_SERVERS);
  const server = servers.find((listed) => listed.path === path);
  if (!server) throw new Error('its manifest is gone');
  return server;
}

function joinStatus({ servers }: ServerListAnswer, { userServers }: ServerStatusAnswer): UserServer[] {
  return servers.map((server) => {
    const status = userServers.find(({ id }) => id === server.id);
    return { ...server, running: status?.running ?? false, started: status?.started ?? null };
  });
}
