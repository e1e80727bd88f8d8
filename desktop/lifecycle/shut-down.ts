import { endProcessTree } from '#base/processes/process-tree.js';
import { terminateManagedProcess } from '#base/processes/terminate-process.js';
import { removeDiscoveryFiles } from '../server/discovery-files.js';
import { getMainWindow, type MainProcess } from './main-process.js';

/** Runs before all other quit steps and waits for nothing: the process may end right after it. */
export function runQuitStep(main: MainProcess): void {
  main.state.isQuitting = true;
  stopMcpServers(main);
  stopServer(main);
}

export function handleAllWindowsClosed(main: MainProcess): void {
  if (getMainWindow(main)) return;
  stopServer(main);
  stopMcpServers(main);
  // On macOS too: the icon in the dock is that of the browser, and goes with the window.
  main.shell.app.quit();
}

/** Starts the application anew, for example in another profile. Quitting first saves what is still pending. */
export function restartApplication({ shell }: Pick<MainProcess, 'shell'>): void {
  shell.app.relaunch();
  shell.app.quit();
}

function stopMcpServers({ state, log }: MainProcess): void {
  const { mcpServerProcess } = state;
  const steps = [
    () => terminateManagedProcess(mcpServerProcess),
    ...[...state.userMcpServers.values()].map((server) => () => endProcessTree(server.process, 'SIGKILL')),
  ];
  state.mcpServerProcess = null;
  state.userMcpServers.clear();
  for (const end of steps) {
    try {
      end();
    } catch {
      log.debugLog('[quit] an MCP server could not be ended');
    }
  }
}

function stopServer({ state, apiOrigin, log, dataRoot }: MainProcess): void {
  const server = state.expressServer;
  if (!server) return;
  state.expressServer = null;
  apiOrigin.clear(server);
  server.close((error) => error && log.debugLog('[quit] the server was not running'));
  // Without a server of its own, they may belong to another application that uses the same data.
  removeDiscoveryFiles(dataRoot, () => log.debugLog('[quit] a discovery file could not be removed'));
}
