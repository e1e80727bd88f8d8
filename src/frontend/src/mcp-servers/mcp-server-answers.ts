/** What the routes of MCP servers answer, as far as the screen reads it. */

export type ServerListAnswer = { servers: ListedServer[] };

type ListedServer = {
  id: string;
  name: string;
  version: string;
  description: string;
  path: string;
  transport: 'stdio' | 'sse' | 'command';
  url: string | null;
  command: string | null;
  args: string[];
  auth: string;
  /** `stale`: the server has changed what it runs since the user agreed to it. */
  consent: 'granted' | 'stale' | 'none';
};

export type ServerStatusAnswer = {
  builtIn: { running: boolean; pid: number | null };
  userServers: { id: string; running: boolean; started: string }[];
};

/** A server that the user has installed, and what it is doing. */
export type UserServer = ListedServer & { running: boolean; started: string | null };
