import { join } from 'node:path';
import type { DebugLog } from '#base/debug-log.js';
import { createJsonFile } from '#base/files/json-file.js';
import { getActiveDataRoot } from '#base/paths/data-root.js';
import { SECRET_VARIABLE } from '#shared/agents/mcp-servers.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { isSealedValue, type LocalEncryption } from '../../system/encryption/local-encryption.js';

type DecryptLocal = LocalEncryption['decryptLocal'];

/** Where the user's values for a server's environment are kept. The id must be a plain folder name. */
export function getMcpServerEnvPath(dataRoot: string, serverId: string): string {
  return join(getActiveDataRoot(dataRoot), 'mcp-server-env', `${serverId}.json`);
}

export function openEnvFile(path: string) {
  return createJsonFile<JsonRecord>({
    path,
    parse(value) {
      if (!isRecord(value)) throw new Error('Not a set of environment values');
      return value;
    },
    empty: () => ({}),
    mode: 0o600,
  });
}

/** The values, with the secret ones opened. Throws when none can be read. */
export async function openServerEnv(path: string, decryptLocal: DecryptLocal): Promise<JsonRecord> {
  const { value: values, state } = await openEnvFile(path).inspect();
  if (state === 'lost') throw new Error('The file with the environment values is no valid JSON');
  return mapValues(values, (_name, value) => (typeof value === 'string' ? decryptLocal(value) : value));
}

/** The same for a start: without any, the server says what it lacks. */
export async function readServerEnv(
  path: string,
  { decryptLocal, debugLog }: { decryptLocal: DecryptLocal; debugLog: DebugLog },
): Promise<JsonRecord> {
  try {
    return await openServerEnv(path, decryptLocal);
  } catch {
    debugLog('[mcp] the environment of a server could not be read');
    return {};
  }
}

/** Replaces all values. Writes nothing when a secret cannot be sealed. */
export async function saveServerEnv(
  path: string,
  values: JsonRecord,
  encryptLocal: LocalEncryption['encryptLocal'],
): Promise<void> {
  const stored = mapValues(values, (name, value) => {
    const isEmpty = value === '' || value === null;
    // A plain value that looks sealed would not open when it is read.
    if (isEmpty || !(SECRET_VARIABLE.test(name) || isSealedValue(value))) return value;
    return encryptLocal(typeof value === 'string' ? value : JSON.stringify(value));
  });
  await openEnvFile(path).update(() => stored);
}

function mapValues(values: JsonRecord, change: (name: string, value: unknown) => unknown): JsonRecord {
  return Object.fromEntries(Object.entries(values).map(([name, value]) => [name, change(name, value)]));
}
