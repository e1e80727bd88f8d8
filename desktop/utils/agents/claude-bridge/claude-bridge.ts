import { existsSync, lstatSync, readFileSync, realpathSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { writeFileAtomicSync } from '#base/files/write-atomic.js';
import { errorMessage, isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { describeDataRoot, findBridgeScript } from './bridge-script.js';

const SERVER_NAME = 'kestrelbay';

type ClaudeCodeDetection = {
  detected: boolean;
  /** Null while the settings file is missing or damaged. */
  configPath: string | null;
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

  function detectClaudeCode(): ClaudeCodeDetection {
    const detection = {
      detected: existsSync(assistantDir),
      configPath: null,
      hasKestrelbayConfig: false,
      settingsPath,
    };
    try {
      const text = readFileSync(settingsPath, 'utf8');
      const { mcpServers } = JSON.parse(text) ?? {};
      return {
        ...detection,
        configPath: settingsPath,
        hasKestrelbayConfig: Boolean(isRecord(mcpServers) && mcpServers[SERVER_NAME]),
      };
    } catch {
      return detection;
    }
  }

  function configureMcpBridge(): BridgeRegistration {
    if (!existsSync(assistantDir)) return { success: false, error: 'Claude Code not detected' };
    try {
      const config = readAssistantSettings(settingsPath);
      const servers = config.mcpServers ?? {};
      if (!isRecord(servers)) throw new Error(`mcpServers in ${settingsPath} is not an object`);
      if (!existsSync(bridgePath)) throw new Error('MCP bridge not found at expected path');

      const env = describeDataRoot(dataRoot, homeDir);
      const entry = {
        command: 'node',
        args: [bridgePath.replaceAll('\\', '/')],
        ...(Object.keys(env).length > 0 && { env }),
      };
      const changed = { ...config, mcpServers: { ...servers, [SERVER_NAME]: entry } };
      replaceFile(settingsPath, JSON.stringify(changed, null, 2));
      return { success: true, settingsPath, bridgePath };
    } catch (error) {
      return { success: false, error: errorMessage(error) };
    }
  }

  return { detectClaudeCode, configureMcpBridge };
}

function readAssistantSettings(path: string): JsonRecord {
  if (!existsSync(path)) return {};
  const config: unknown = JSON.parse(readFileSync(path, 'utf8'));
  if (!isRecord(config)) throw new Error(`${path} does not hold a JSON object`);
  return config;
}

/** The file is another program's: its link and its rights stay, and that program never reads half of it. */
function replaceFile(path: string, content: string): void {
  // A link whose target is away at the moment is an entry too, and fails below rather than being replaced.
  if (!lstatSync(path, { throwIfNoEntry: false })) {
    writeFileAtomicSync(path, content);
    return;
  }
  const target = realpathSync(path);
  writeFileAtomicSync(target, content, { mode: statSync(target).mode & 0o777 });
}
