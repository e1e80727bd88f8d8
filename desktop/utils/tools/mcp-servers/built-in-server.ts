import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { getScriptPath } from '#base/processes/script-path.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import type { ServerHost } from '../../../server/server-host.js';

/** In packaged builds the server runs inside this process, and there is nothing to end. */
export type McpServerHandle = Pick<ChildProcess, 'pid' | 'killed'> & {
  kind?: 'in-process';
  kill?: ChildProcess['kill'];
};

type BuiltInServerHost = Pick<ServerHost, 'state' | 'log' | 'dataRoot' | 'isDev' | 'getMainWindow'>;

/** Lets agents search the memories: by a child process in development, else by this very process. Never fails. */
export function startBuiltInServer(host: BuiltInServerHost, scriptPath = findMemorySearchScript()): void {
  const { state, dataRoot, isDev } = host;
  if (state.mcpServerProcess) return;
  // The start of the API has published the active profile's folder.
  process.env.KESTRELBAY_MEMORY_PATH ||= join(dataRoot, 'memories');
  process.env.KESTRELBAY_BASE_PATH ||= dataRoot;
  try {
    if (isDev) startChild(host, scriptPath);
    else serveOnOwnStreams(host);
  } catch (error) {
    reportFailure(host, error);
  }
}

function startChild({ state, log: { debugLog } }: BuiltInServerHost, scriptPath: string): void {
  if (!existsSync(scriptPath)) {
    debugLog('[MCP] the program of the built-in server is missing');
    debugLog('[MCP] going on without it');
    return;
  }
  const child = spawn(process.execPath, [scriptPath], {
    cwd: dirname(scriptPath),
    stdio: 'pipe',
    windowsHide: true,
  });
  const forget = () => {
    if (state.mcpServerProcess === child) state.mcpServerProcess = null;
  };
  child.once('exit', forget);
  child.once('error', forget);
  child.stdout.on('data', () => debugLog('[MCP]'));
  child.stderr.on('data', () => debugLog('[MCP ERROR]'));
  state.mcpServerProcess = child;
}

/**
 * Loads the server when an agent first speaks. Agents always speak first, and mostly there is none, so the start of
 * the application need not wait for it.
 */
function serveOnOwnStreams(host: BuiltInServerHost): void {
  const { stdin } = process;
  host.state.mcpServerProcess = { kind: 'in-process', pid: process.pid, killed: false };
  sendStatus(host, { status: 'running', pid: process.pid });
  // No agent sits at a terminal, and the system suspends an application in the background that reads from one.
  if (stdin.isTTY) return;

  stdin.on('error', () => host.log.debugLog('[MCP] standard input failed'));
  stdin.once('data', async (firstWords) => {
    stdin.pause();
    stdin.unshift(firstWords);
    try {
      const { startMemorySearchServer } = await import(
        '../../../../src/backend/mcp-servers/memory-search/memory-search-server.js'
      );
      await startMemorySearchServer();
      stdin.resume();
    } catch (error) {
      reportFailure(host, error);
    }
  });
}

function reportFailure(host: BuiltInServerHost, error: unknown): void {
  host.state.mcpServerProcess = null;
  sendStatus(host, { status: 'failed', error: errorMessage(error) });
}

function sendStatus({ getMainWindow }: BuiltInServerHost, status: JsonRecord): void {
  const window = getMainWindow();
  if (!window || window.isDestroyed()) return;
  window.page.send('mcp-server-status', { ...status, timestamp: new Date().toISOString() });
}

/** The program of the built-in server, which is there once the application is built. */
export function findMemorySearchScript(): string {
  return getScriptPath('memory-search.js', import.meta.dirname);
}
