import { existsSync, lstatSync, readFileSync, realpathSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { parseJson } from '#base/files/parse-json.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { errorMessage, isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { describeDataRoot, findBridgeScript } from './bridge-script.js';

const SERVER_NAME = 'kestrelbay';

type ClaudeCodeDetection = {
  detected: boolean;
  /** Null while the settings file is missing or damaged. */
  configPath: string | null;
  /** Whether the assistant starts the bridge. */
  hasKestrelbayConfig: boolean;
  settingsPath: string;
};

type BridgeRegistration =
  { success: true; settingsPath: string; bridgePath: string } | { success: false; error: string };

/** Registers this application's MCP bridge with the Claude Code assistant of the same user account. */
export function createClaudeBridge({
  dataRoot,
  homeDir = homedir(),
  bridgePath = findBridgeScript('mcp-bridge'),
}: {
  dataRoot: string;
  homeDir?: string;
  bridgePath?: string;
}) {
  const assistantDir = join(homeDir, '.claude');
  const settingsPath = join(assistantDir, 'settings.json');
  /** Earlier versions of the assistant read their servers in the settings, later ones here alone. */
  const statePath = join(homeDir, '.claude.json');

  function detectClaudeCode(): ClaudeCodeDetection {
    return {
      detected: existsSync(assistantDir),
      configPath: existsSync(settingsPath) && tryReading(settingsPath) ? settingsPath : null,
      hasKestrelbayConfig: Boolean(tryReading(statePath)?.servers[SERVER_NAME]),
      settingsPath,
    };
  }

  async function configureMcpBridge(): Promise<BridgeRegistration> {
    if (!existsSync(assistantDir)) return { success: false, error: 'Claude Code not detected' };
    try {
      const paths = [statePath, settingsPath];
      // Where either is damaged, neither is written.
      for (const path of paths) readServers(path);
      if (!existsSync(bridgePath)) throw new Error('MCP bridge not found at expected path');

      const env = describeDataRoot(dataRoot, homeDir);
      const entry = {
        command: 'node',
        args: [bridgePath.replaceAll('\\', '/')],
        ...(Object.keys(env).length > 0 && { env }),
      };
      for (const path of paths) {
        // As it is now: a write may take seconds, and the assistant writes there, too.
        const { config, servers } = readServers(path);
        const changed = { ...config, mcpServers: { ...servers, [SERVER_NAME]: entry } };
        await replaceFile(path, JSON.stringify(changed, null, 2));
      }
      return { success: true, settingsPath, bridgePath };
    } catch (error) {
      return { success: false, error: errorMessage(error) };
    }
  }

  return { detectClaudeCode, configureMcpBridge };
}

function tryReading(path: string): ReturnType<typeof readServers> | undefined {
  try {
    return readServers(path);
  } catch {
    return undefined;
  }
}

/** A missing file holds no servers. Throws when there is one of another shape. */
function readServers(path: string): { config: JsonRecord; servers: JsonRecord } {
  const config: unknown = existsSync(path) ? parseJson(readFileSync(path, 'utf8')) : {};
  if (!isRecord(config)) throw new Error(`${path} does not hold a JSON object`);
  const servers = config.mcpServers ?? {};
  if (!isRecord(servers)) throw new Error(`mcpServers in ${path} is not an object`);
  return { config, servers };
}

/** The file is another program's: its link and its rights stay, and that program never reads half of it. */
async function replaceFile(path: string, content: string): Promise<void> {
  // A link whose target is away at the moment is an entry too, and fails below rather than being replaced.
  if (!lstatSync(path, { throwIfNoEntry: false })) {
    // The assistant keeps credentials there, too.
    await writeFileAtomic(path, content, { mode: 0o600 });
    return;
  }
  const target = realpathSync(path);
  await writeFileAtomic(target, content, { mode: statSync(target).mode & 0o777 });
}
