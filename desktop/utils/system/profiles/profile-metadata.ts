import { basename } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { type PathResult, resolveWithinRoot, revalidateWithinRoot } from '#base/paths/path-policy.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { safeDisplayString } from './display-text.js';

export type ProfileType = 'human' | 'ai';

export type Profile = {
  /** Name of the profile's folder. */
  id: string;
  name: string;
  type: ProfileType;
  /** ISO times, empty when unknown. */
  createdAt: string;
  lastOpened: string;
};

const METADATA_FILE = 'profile.json';

/** What a page may show of a profile, also when its `profile.json` is missing or damaged. */
export function readProfile(profileRoot: string, id: string): Profile {
  const metadata = readMetadata(profileRoot) ?? {};
  return {
    id,
    name: safeDisplayString(metadata.name, id),
    type: metadata.type === 'ai' ? 'ai' : 'human',
    createdAt: safeDisplayString(metadata.createdAt, '', 64),
    lastOpened: safeDisplayString(metadata.lastOpened, '', 64),
  };
}

/** By which windows and other programs know a profile. */
export function readProfileId(profileRoot: string): string {
  return textOf(readMetadata(profileRoot)?.id) || basename(profileRoot);
}

/** Replaces `profile.json` as a whole, whatever lies there; file-system errors are thrown. */
export async function writeProfileMetadata(profileRoot: string, metadata: JsonRecord): Promise<PathResult> {
  const file = locateFile(profileRoot);
  if (file.ok) {
    const text = `${JSON.stringify(metadata, null, 2)}\n`;
    // In its turn: a damaged file may just be mended.
    await fileQueue.run(file.path, () => writeFileAtomic(file.path, text));
  }
  return file;
}

/**
 * Changes some of it. Without readable metadata there is nothing to add to, and a damaged file may still be mended by
 * hand.
 */
export async function changeProfileMetadata(
  profileRoot: string,
  change: (metadata: JsonRecord) => JsonRecord,
): Promise<void> {
  const file = locateFile(profileRoot);
  if (file.ok) await openFile(file.path).update((metadata) => metadata && change(metadata));
}

/** Null when the file is missing, damaged or out of reach. */
export function readMetadata(profileRoot: string): JsonRecord | null {
  const file = resolveWithinRoot(profileRoot, METADATA_FILE);
  if (!file.ok) return null;
  try {
    return openFile(file.path).readNow();
  } catch {
    return null;
  }
}

function locateFile(profileRoot: string): PathResult {
  const resolved = resolveWithinRoot(profileRoot, METADATA_FILE);
  return resolved.ok ? revalidateWithinRoot(resolved) : resolved;
}

function openFile(path: string) {
  return createJsonFile<JsonRecord | null>({
    path,
    parse(value) {
      if (!isRecord(value)) throw new Error('Not the metadata of a profile');
      return value;
    },
    empty: () => null,
    staysWhenLost: true,
  });
}
