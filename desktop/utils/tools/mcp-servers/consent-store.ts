import { isRecord, listOf, ownValue, textOf } from '#shared/values/unknown-values.js';
import type { Settings, SettingsValues } from '../../../settings/settings.js';
import type { ServerTool } from '../mcp-client/mcp-client.js';
import type { UserMcpServerConfig } from './discover-servers.js';
import { computeManifestSignature } from './manifest.js';

export type McpConsentRecord = NonNullable<SettingsValues['mcpServerConsent']>[string];

/** What decides which program runs. */
type ServerProgram = Pick<UserMcpServerConfig, 'manifest' | 'entryHash'>;

type ConsentOptions = { settingsManager: Pick<Settings, 'getSettings' | 'changeSettings'> };

/** What the user agreed to start. It holds for one id and what it ran at the time, in every profile. */
export function createMcpConsentStore({ settingsManager }: ConsentOptions) {
  function readAll(): Record<string, McpConsentRecord> {
    return consentsOf(settingsManager.getSettings());
  }

  function get(id: string): McpConsentRecord | undefined {
    const record = ownValue(readAll(), id);
    return isRecord(record) && typeof record.signature === 'string' ? record : undefined;
  }

  async function grant(
    id: string,
    manifest: unknown,
    entryHash: string | null = null,
  ): Promise<McpConsentRecord> {
    if (typeof id !== 'string' || !id) throw new Error('A server id is required to record consent');
    const record = {
      signature: computeManifestSignature(manifest),
      consentedAt: new Date().toISOString(),
      ...(entryHash && { entryHash }),
    };
    await settingsManager.changeSettings((stored) => {
      const records = consentsOf(stored);
      const { signature, entryHash: hash, allowedTools } = ownValue(records, id) ?? {};
      // They belong to the program that had them.
      const isSame = signature === record.signature && hash === record.entryHash;
      return {
        mcpServerConsent: {
          ...records,
          [id]: { ...record, ...(isSame && allowedTools && { allowedTools }) },
        },
      };
    });
    return record;
  }

  /** Whether a tool needs no yes any more, although it may delete something. False when the server itself has no consent. */
  async function allowTool(id: string, tool: string, isAllowed: boolean): Promise<boolean> {
    let isKnown = false;
    await settingsManager.changeSettings((stored) => {
      const records = consentsOf(stored);
      const record = ownValue(records, id);
      isKnown = record !== undefined;
      if (!record) return {};
      const others = listOf(record.allowedTools)
        .map(String)
        .filter((name) => name !== tool);
      const allowedTools = isAllowed ? [...others, tool] : others;
      return { mcpServerConsent: { ...records, [id]: { ...record, allowedTools } } };
    });
    return isKnown;
  }

  /** False when there was none. */
  async function revoke(id: string): Promise<boolean> {
    let isGranted = false;
    await settingsManager.changeSettings((stored) => {
      const records = consentsOf(stored);
      isGranted = Boolean(ownValue(records, id));
      const { [id]: _, ...others } = records;
      return isGranted ? { mcpServerConsent: others } : {};
    });
    return isGranted;
  }

  /** `stale` when the server would now run something else. */
  function statusFor(server: ServerProgram & { id: string }): 'none' | 'granted' | 'stale' {
    const record = get(server.id);
    if (!record) return 'none';
    return isServerConsented(server, record) ? 'granted' : 'stale';
  }

  return { readAll, get, grant, allowTool, revoke, statusFor };
}

/** Whether the user has said for good that this tool may delete and overwrite. */
export function isToolAllowed(
  settings: SettingsValues,
  { serverId, tool }: Omit<ServerTool, 'server'>,
): boolean {
  return listOf(ownValue(consentsOf(settings), serverId)?.allowedTools).includes(textOf(tool.name));
}

function consentsOf({ mcpServerConsent }: SettingsValues): Record<string, McpConsentRecord> {
  return isRecord(mcpServerConsent) ? mcpServerConsent : {};
}

/**
 * True when the user agreed to what would run now. Models and other programs can write to a server's folder, so its
 * script counts as well as its manifest. Older records know only the manifest.
 */
export function isServerConsented(
  { manifest, entryHash }: ServerProgram,
  record: McpConsentRecord | undefined,
): boolean {
  if (record?.signature !== computeManifestSignature(manifest)) return false;
  return record.entryHash === undefined || record.entryHash === entryHash;
}
