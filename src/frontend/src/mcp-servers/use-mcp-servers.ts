import { useCallback } from 'react';
import { useAnswer } from '../lib/use-answer.js';
import type { ServerListAnswer, ServerStatusAnswer, UserServer } from './mcp-server-answers.js';

export function useMcpServers() {
  const list = useAnswer<ServerListAnswer>('/api/mcp-server-list-user');
  const status = useAnswer<ServerStatusAnswer>('/api/mcp-server-status');
  const { reload: reloadList } = list;
  const { reload: reloadStatus } = status;

  const reload = useCallback(async () => {
    await Promise.all([reloadList(), reloadStatus()]);
  }, [reloadList, reloadStatus]);

  return {
    builtIn: status.data?.builtIn,
    // Without the status nobody knows which of them run, and "not running" would be a guess.
    servers: list.data && status.data ? joinStatus(list.data, status.data) : null,
    error: list.error ?? status.error,
    isLoading: list.isLoading || status.isLoading,
    reload,
  };
}

function joinStatus({ servers }: ServerListAnswer, { userServers }: ServerStatusAnswer): UserServer[] {
  return servers.map((server) => {
    const status = userServers.find(({ id }) => id === server.id);
    return { ...server, running: status?.running ?? false, started: status?.started ?? null };
  });
}
