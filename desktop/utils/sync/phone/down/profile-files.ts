import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing, readIfPresent } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { readPhoneStores } from '../phone-stores.js';
import { createPayloads, shortHash } from './payloads.js';

const MAX_MOBILEBACKUP_BYTES = 4 * 1024 * 1024;

/** Who the user is, and what the assistant has noted. */
const IDENTITY_FILES = [
  'profile.json',
  'self-notes.json',
  'lumora-identity-brief.json',
  'side-quest-asides.json',
];

export async function collectIdentity(profileRoot: string) {
  const files: Record<string, unknown> = {};
  for (const name of IDENTITY_FILES) {
    const content = await readJson(join(profileRoot, name));
    if (content !== undefined) files[name] = content;
  }
  return { data: { files }, count: Object.keys(files).length };
}

/** A list of the profile as its file holds it. */
export async function collectList(profileRoot: string, name: string) {
  const data = await readJson(join(profileRoot, name));
  return data === undefined ? null : { data, count: Array.isArray(data) ? data.length : 0 };
}

/** The figure that the assistant has on the phone; large, so it goes only when the phone has another one. */
export async function collectGalaxy(profileRoot: string, isWanted: boolean) {
  try {
    const glb = await readFile(join(profileRoot, 'lumora-galaxy.glb'));
    return {
      data: { hash: shortHash(glb), ...(isWanted && { glbB64: glb.toString('base64') }) },
      count: 1,
    };
  } catch (error) {
    if (isMissing(error)) return null;
    throw error;
  }
}

/** What phones have saved of their own stores. */
export async function collectPhoneStores(profileRoot: string, deviceId: string, wanted: readonly string[]) {
  const payloads = createPayloads(MAX_MOBILEBACKUP_BYTES);
  const copies = await readPhoneStores(profileRoot, deviceId);
  const stores = copies.map(({ store, updatedAt, data }) => {
    if (wanted.includes(store)) payloads.add(store, { store, data });
    return { store, hash: shortHash(JSON.stringify(data)), updatedAt };
  });
  return stores.length > 0 ? { data: { stores, bootstrap: payloads.bootstrap }, count: stores.length } : null;
}

/** Undefined for a file that is missing or damaged. */
async function readJson(path: string): Promise<unknown> {
  const text = await readIfPresent(path);
  try {
    return parseJson(text ?? '');
  } catch {
    return undefined;
  }
}
