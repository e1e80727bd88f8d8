import { homedir } from 'node:os';
import { posix, win32 } from 'node:path';

export type McpClient = 'claude-desktop' | 'claude-code' | 'cursor' | 'other';

type ConfigFile = { absoluteConfigPath: string; shorthandPath: string };

type Machine = { platform: NodeJS.Platform; env: NodeJS.ProcessEnv };

const PLACEHOLDER = '<your MCP client config file>';

/** Where an MCP client keeps its configuration on this machine. */
export function findConfigFile(client: McpClient, { platform, env }: Machine = process): ConfigFile {
  const isWindows = platform === 'win32';
  const { join } = isWindows ? win32 : posix;
  const home = (isWindows ? env.USERPROFILE : env.HOME) || homedir();
  const inHome = (...names: string[]): ConfigFile => ({
    absoluteConfigPath: join(home, ...names),
    shorthandPath: join(isWindows ? '%USERPROFILE%' : '~', ...names),
  });

  if (client === 'claude-code') return inHome('.claude.json');
  if (client === 'cursor') return inHome('.cursor', 'mcp.json');
  if (client === 'other') return { absoluteConfigPath: PLACEHOLDER, shorthandPath: PLACEHOLDER };

  const file = ['Claude', 'claude_desktop_config.json'];
  if (platform === 'darwin') return inHome('Library', 'Application Support', ...file);
  if (!isWindows) return inHome('.config', ...file);
  return {
    absoluteConfigPath: join(env.APPDATA || join(home, 'AppData', 'Roaming'), ...file),
    shorthandPath: join('%APPDATA%', ...file),
  };
}
