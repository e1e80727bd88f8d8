import { portableName } from '../texts/portable-name.js';
import type { JsonRecord } from '../values/unknown-values.js';

// The answers of the routes that manage the user's MCP servers. Failures answer `{ success: false, error }`.

/** Leads to servers elsewhere. A version of its own choice would run what nobody has looked at. */
export const REMOTE_PROGRAM = 'mcp-remote@0.18.3';

export type ServerTransport = 'stdio' | 'sse' | 'command';

/** The folder in which the builder writes a server of this name, and with it the server's id. */
export function toMcpServerId(name: string): string {
  return portableName(name, (title) => title.replaceAll(/[^A-Za-z0-9_-]/g, '-').toLowerCase());
}

/** A server that the user has installed. */
export type ListedServer = {
  /** The name of its folder. */
  id: string;
  name: string;
  version: string;
  description: string;
  path: string;
  type: string;
  transport: ServerTransport;
  url: string | null;
  command: string | null;
  args: string[];
  auth: string;
  /** `stale`: the server has changed what it runs since the user agreed to it. */
  consent: 'granted' | 'stale' | 'none';
  executionState: 'consented' | 'awaiting-consent';
  isRunning: boolean;
  /** It runs, but has not answered yet, and may still find that it cannot work. */
  isStarting?: boolean;
  /** It has been running for a while, and has not answered yet. */
  isSilent?: boolean;
  /** Where a remote server wants the user to sign in before it answers. */
  signInAddress?: string;
  /** What a server that ought to run wrote before it ended. */
  lastWords?: string;
  /** For servers that need packages of others. */
  packages?: 'missing' | 'installed';
};

/** A folder whose `mcp.json` cannot be used. */
export type FaultyServer = { id: string; path: string; fault: string };

export type ServerListAnswer = { success: true; servers: ListedServer[]; faulty: FaultyServer[] };

export type ServerStatusAnswer = {
  builtIn: { running: boolean; pid: number | null };
  userServers: { id: string; name: string; version: string; running: boolean; started: string }[];
};

export type ServerScanAnswer = {
  success: true;
  discovered: number;
  /** Ids of the servers that the scan has started. */
  started: string[];
  skipped: { id: string; reason: string }[];
  message: string;
};

export type ConsentGrantedAnswer = {
  success: true;
  serverId: string;
  consent: 'granted';
  running: boolean;
  /** The consent stands, but the server did not start. */
  warning?: string;
};

/** The values of variables with such names are stored sealed. */
export const SECRET_VARIABLE = /API|KEY|SECRET|TOKEN|PASSWORD/i;

/** The interface stores texts only, other callers what they like. */
export type ServerEnvironment = { success: true; envVars: JsonRecord };

/** What the package installer has written so far. */
export type InstallationLog = { success: true; log: string; exists: boolean; note?: string };

export type ServerInstructions = { success: true; llmInstructions: string };

/** Servers describe their tools themselves, in whatever shape their authors liked. */
export type ServerToolsAnswer =
  | {
      success: true;
      tools: JsonRecord[];
      /** Missing for the application's own. */
      offers?: ToolOffer[];
    }
  | { code: 'V1_EXECUTION_DISABLED'; disabled: true; tools: []; message: string };

/** How models meet a tool of the user's server. */
export type ToolOffer = {
  /** As the server calls it. */
  name: string;
  /** As models know it, since two servers may have tools of one name; null where no model gets such a tool. */
  offeredAs: string | null;
  /** Whether the user is asked before it runs; missing where it destroys nothing. */
  asksFirst?: boolean;
};

/** The body of `POST /api/mcp-server-allowed-tool/:serverId`. */
export type AllowedToolRequest = { tool: string; isAllowed: boolean };

/** The body of `POST /api/mcp-server-create-remote`. */
export type RemoteServerRequest = {
  name: string;
  url: string;
  description?: string;
  version?: string;
  auth?: string;
};

/** The body of `POST /api/mcp-server-create-command`. */
export type CommandServerRequest = {
  name: string;
  command: string;
  args?: string[];
  env?: Record<string, string>;
  description?: string;
  version?: string;
};
