import { terminateManagedProcess } from '../../src/backend/base/processes/terminate-process.js';
import { removeDiscoveryFiles } from '../server/discovery-files.js';
import { getMainWindow, type MainProcess } from './main-process.js';

/** Runs before all other quit steps and waits for nothing: the process may end right after it. */
export function runQuitStep(main: MainProcess): void {
  main.state.isQuitting = true;
  stopMcpServers(main);
  stopServer(main);
  removeServerTraces(main);
}

export function handleAllWindowsClosed(main: MainProcess): void {
  if (getMainWindow(main)) return;
  removeServerTraces(main);
  stopServer(main);
  stopMcpServers(main);
  // On macOS an application lives on in the dock.
  if (main.platform !== 'darwin') main.shell.app.quit();
}

/** Starts the application anew, for example in another profile. Quitting first saves what is still pending. */
export function restartApplication({ shell }: Pick<MainProcess, 'shell'>): void {
  shell.app.relaunch();
  shell.app.quit();
}

function stopMcpServers({ state, log }: MainProcess): void {
  const processes = [
    state.mcpServerProcess,
    ...[...state.userMcpServers.values()].map(({ process }) => process),
  ];
  state.mcpServerProcess = null;
  state.userMcpServers.clear();
  for (const process of processes) {
    try {
      terminateManagedProcess(process);
    } catch {
      log.debugLog('[quit] an MCP server could not be ended');
    }
  }
}

function stopServer({ state, apiOrigin, log }: MainProcess): void {
  const server = state.expressServer;
  if (!server) return;
  state.expressServer = null;
  apiOrigin.clear(server);
  server.close((error) => error && log.debugLog('[quit] the server was not running'));
}

function removeServerTraces({ dataRoot, log }: MainProcess): void {
  removeDiscoveryFiles(dataRoot, () => log.debugLog('[quit] a discovery file could not be removed'));
}
