/*
 * Keeps the user's consent to run MCP servers in the settings, as a map from server id to a
 * signature and a time. Granting stores the signature of the manifest as it is then, and a later
 * check computes it afresh and compares the two. The settings are read again on each call, so no
 * copy here can grow old.
 */
import { isRecord, ownValue } from '../../../src/shared/records.js';
import type { Settings, SettingsValues } from '../../settings/settings.js';
import { computeManifestSignature } from './manifest.js';

export type McpConsentRecord = NonNullable<SettingsValues['mcpServerConsent']>[string];

type ConsentOptions = { settingsManager: Pick<Settings, 'getSettings' | 'saveSettings'> };

/** What the user agreed to start. It holds for one id and what its manifest ran at the time, in every profile. */
export function createMcpConsentStore({ settingsManager }: ConsentOptions) {
  function readAll(): Record<string, McpConsentRecord> {
    const { mcpServerConsent } = settingsManager.getSettings();
    return isRecord(mcpServerConsent) ? mcpServerConsent : {};
  }

  function get(id: string): McpConsentRecord | undefined {
    const record = ownValue(readAll(), id);
    // A record without a signature counts as no consent, since there would be nothing to compare.
    return isRecord(record) && typeof record.signature === 'string' ? record : undefined;
  }

  function grant(id: string, manifest: unknown): McpConsentRecord {
    if (typeof id !== 'string' || !id) throw new Error('A server id is required to record consent');
    const record = {
      signature: computeManifestSignature(manifest),
      consentedAt: new Date().toISOString(),
    };
    // The whole map is handed over, with just this id replaced, so that the other servers keep
    // their consent.
    settingsManager.saveSettings({ mcpServerConsent: { ...readAll(), [id]: record } });
    return record;
  }

  /** False when there was none. */
  function revoke(id: string): boolean {
    const records = readAll();
    if (!ownValue(records, id)) return false;
    const { [id]: _, ...others } = records;
    settingsManager.saveSettings({ mcpServerConsent: others });
    return true;
  }

  /** `stale` when the server would now run something else. */
  function statusFor({ id, manifest }: { id: string; manifest: unknown }): 'none' | 'granted' | 'stale' {
    const record = get(id);
    if (!record) return 'none';
    // A stale record stays until it is granted anew or revoked, and `get` still answers it.
    // Finding a record is therefore not enough to know that the present manifest was agreed to.
    return record.signature === computeManifestSignature(manifest) ? 'granted' : 'stale';
  }

  return { readAll, get, grant, revoke, statusFor };
}
