import type { Server } from 'node:http';
import type { HeldPort } from '../lifecycle/find-available-port.js';
import type { BoundApiOriginState } from '../security/bound-api-origin.js';
import type { Settings } from '../settings/settings.js';
import type { DesktopShell, ShellWindow } from '../shell/desktop-shell.js';
import type { DeveloperLog } from '../utils/system/dev-log/developer-log.js';
import type { LocalEncryption } from '../utils/system/encryption/local-encryption.js';
import type { ProfileRegistry } from '../utils/system/profiles/profile-registry.js';
import type { McpServerHandle } from '../utils/tools/mcp-servers/built-in-server.js';
import type { UserMcpServers } from '../utils/tools/mcp-servers/run-server.js';

/** What the main process owns and lends to the server for as long as both live. */
export type ServerHost = {
  shell: DesktopShell;
  /** True in development builds, where another server delivers the interface. */
  isDev: boolean;
  /** The folder that holds `package.json`. */
  applicationDir: string;
  dataRoot: string;
  settings: Settings;
  encryption: LocalEncryption & { setLocalKeyAside(): Promise<void> };
  /** The user may have to type a password before their keys can be read. Waits for that, but not for ever. */
  unlocked: Promise<void>;
  log: DeveloperLog;
  apiOrigin: BoundApiOriginState;
  state: ServerState;
  /** Registers the selector's requests, then answers the active profile's id; waits while the user chooses. */
  ensureActiveProfile(registry: ProfileRegistry): Promise<string>;
  getMainWindow(): ShellWindow | null;
  /** The main window's view as PNG, without the panels that float above it. */
  captureMainViewScreenshot(): Promise<Uint8Array | null>;
};

/** Shared between the main process, which ends these things on quit, and the server, which starts them. */
export type ServerState = {
  /** The chosen port until the server listens there. */
  heldPort: HeldPort | null;
  expressServer: Server | null;
  serverStartupTime: number | null;
  /** While true, the main window refuses to close. */
  serverJustStarted: boolean;
  /** The built-in MCP server. */
  mcpServerProcess: McpServerHandle | null;
  userMcpServers: UserMcpServers;
  /** How many requests of the user are being answered. */
  awaitedAnswers: number;
};

export function createServerState(): ServerState {
  return {
    heldPort: null,
    expressServer: null,
    serverStartupTime: null,
    serverJustStarted: false,
    mcpServerProcess: null,
    userMcpServers: new Map(),
    awaitedAnswers: 0,
  };
}
