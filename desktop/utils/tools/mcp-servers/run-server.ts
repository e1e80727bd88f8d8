import type { ChildProcess } from 'node:child_process';
import spawn from 'cross-spawn';
import { systemClock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { endProcessTree } from '#base/processes/process-tree.js';
import { type ListedServer, REMOTE_PROGRAM } from '#shared/agents/mcp-servers.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { connectTo, hasAnswered } from '../mcp-client/connect-to.js';
import { buildConfinedServerEnv } from './confined-env.js';
import { isServerConsented, type McpConsentRecord } from './consent-store.js';
import type { UserMcpServerConfig } from './discover-servers.js';
import { keepLastWords, readSignIn } from './last-words.js';
import { openServerNotes } from './left-servers.js';

export type UserMcpServerHandle = { process: ChildProcess; config: UserMcpServerConfig; started: string };

/** Those that run, by id. */
export type UserMcpServers = Map<string, UserMcpServerHandle>;

type StartOptions = {
  /** The user's own values for the server's environment. */
  env?: JsonRecord;
  consentRecord?: McpConsentRecord;
  dataRoot: string;
  debugLog: DebugLog;
};

/** A server that cannot run has ended by then, and one that can has mostly answered the greeting. */
const SETTLING_MS = 1000;
const STARTING_MS = 10_000;
const ENDING_MS = 5000;

/** Also those that no table holds: a server that is just starting or ending when the user quits must not stay. */
const children = new Set<ChildProcess>();
process.once('exit', () => {
  for (const child of children) endProcessTree(child, 'SIGKILL');
});

/** The one place that starts a user's server. */
export async function loadUserMcpServer(
  config: UserMcpServerConfig,
  { env, consentRecord, dataRoot, debugLog }: StartOptions,
): Promise<UserMcpServerHandle> {
  const { id, name, version, path: serverDir, transport } = config;
  if (!isServerConsented(config, consentRecord)) {
    throw new Error(`MCP server ${id || '(unknown)'} has no valid consent for its current manifest`);
  }
  const { program, args } = chooseProgram(config);
  // Scripts such as `npx` run in a shell there, for which a line break ends the command.
  if (process.platform === 'win32' && /[\r\n]/.test([program, ...args].join(''))) {
    throw new Error('The command of a server must not hold line breaks');
  }
  const server = spawn(program, args, {
    cwd: transport === 'stdio' ? serverDir : undefined,
    env: buildConfinedServerEnv(env, { name, version, serverDir }),
    stdio: 'pipe',
    windowsHide: true,
    // One group with all that it starts itself, so that they end together.
    detached: process.platform !== 'win32',
  });
  server.on('error', () => debugLog('[mcp] a server could not be started'));
  children.add(server);
  server.once('exit', () => {
    children.delete(server);
    debugLog('[mcp] a server has ended');
  });
  keepLastWords(server, serverDir);
  openServerNotes(dataRoot)
    .add(server)
    .catch(() => debugLog('[mcp] a server could not be noted'));
  // Greets it now, so that the first chat need not wait for that.
  void connectTo(server);

  await new Promise<void>((resolve) => systemClock.after(SETTLING_MS, resolve));
  if (server.killed || server.signalCode) throw new Error('Server process was killed immediately');
  if (server.exitCode !== null) {
    throw new Error(`Server process exited immediately with code ${server.exitCode}`);
  }
  return { process: server, config, started: new Date().toISOString() };
}

/** Some are downloaded first, or look for a service elsewhere. Nobody may call them ready before they have answered. */
export function describeSilence({
  process,
  started,
  config,
}: UserMcpServerHandle): Pick<ListedServer, 'isStarting' | 'isSilent' | 'signInAddress'> {
  const signIn = readSignIn(config.path);
  // Some greet everybody, and ask for it when a tool is wanted, or weeks later.
  if (signIn && !hasAnswered(process, signIn.askedMs)) return { signInAddress: signIn.address };
  if (hasAnswered(process)) return {};
  return systemClock.now() - Date.parse(started) < STARTING_MS ? { isStarting: true } : { isSilent: true };
}

/** Asks the server and all that it has started to end, and ends what does not listen. Waits for neither. */
export function stopUserMcpServer(handle: { process?: ChildProcess } | undefined): void {
  const server = handle?.process;
  if (!server) return;
  endProcessTree(server, 'SIGTERM');
  systemClock.after(ENDING_MS, () => endProcessTree(server, 'SIGKILL'));
}

function chooseProgram({ transport, entryPath, url, command, args }: UserMcpServerConfig) {
  if (transport === 'sse') {
    if (!url) throw new Error('Remote server requires a URL');
    return { program: 'npx', args: ['-y', REMOTE_PROGRAM, url] };
  }
  if (transport === 'command') {
    if (!command) throw new Error('Command server requires a "command" field');
    return { program: command, args };
  }
  if (!entryPath) throw new Error('Local server requires an entry file');
  return { program: 'node', args: [entryPath] };
}
