import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing, readIfPresent } from '#base/files/json-file.js';
import { type FolderEntry, readFolder } from '#base/files/read-folder.js';
import { rescueJson } from '#base/files/rescue-json.js';
import { randomId } from '#shared/values/random-id.js';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { parseRecord } from '#store/records/parse-record.js';

/**
 * The user's consent to run code holds for all profiles, so a foreign backup could bring code that runs with full access
 * as soon as its profile is loaded. Done on the finished files, whatever names the archive gave them.
 */
export async function disarmProfile(profileRoot: string): Promise<void> {
  await changeJson(join(profileRoot, 'profile', 'scheduled-tasks.json'), (stored) => {
    // The task store takes every other content for an empty list.
    if (!Array.isArray(stored.tasks)) return stored;
    return {
      ...stored,
      tasks: stored.tasks.map((task) => (isRecord(task) ? { ...task, enabled: false } : task)),
    };
  });
  const serversDir = join(profileRoot, 'mcp-servers');
  for (const entry of await listIfPresent(serversDir)) {
    if (entry.isDirectory()) await changeJson(join(serversDir, entry.name, 'mcp.json'), voidConsent);
  }
  // A variable can make a trusted server load other code. The names stay, so that the user sees which values to enter.
  const variablesDir = join(profileRoot, 'mcp-server-env');
  for (const { name } of await listIfPresent(variablesDir)) {
    await changeJson(join(variablesDir, name), blankValues);
  }
}

/** The same names without their values. */
export function blankValues(values: JsonRecord): JsonRecord {
  return Object.fromEntries(Object.keys(values).map((name) => [name, '']));
}

/** The phone has sent more since the backup was made. It sends all of it again when it sees another epoch. */
export async function renewSyncEpoch(profileRoot: string): Promise<void> {
  const epoch = Math.floor(Date.now() / 1000);
  await changeJson(join(profileRoot, 'sync', 'state.json'), (state) => ({ ...state, epoch }));
}

/**
 * Consent is given to an id and to what the manifest says about the program. Another value in a field that this kind of
 * server does not use makes the user be asked again.
 */
function voidConsent(manifest: JsonRecord): JsonRecord {
  return { ...manifest, [manifest.transport === 'sse' ? 'entry' : 'url']: `imported-${randomId(8)}` };
}

/** Any other failure ends the import: servers that nobody has looked at would keep their consent. */
async function listIfPresent(folder: string): Promise<FolderEntry[]> {
  try {
    return await readFolder(folder);
  } catch (error) {
    if (isMissing(error)) return [];
    throw error;
  }
}

/** The stores use what can still be read of a damaged file. This does too, and leaves nothing else for them to find. */
async function changeJson(path: string, change: (stored: JsonRecord) => JsonRecord): Promise<void> {
  const text = await readIfPresent(path);
  if (text === null) return;
  const stored = recordOf(parseRecord(text) ?? (await rescueJson(text)));
  await writeFile(path, `${JSON.stringify(change(stored), null, 2)}\n`);
}
