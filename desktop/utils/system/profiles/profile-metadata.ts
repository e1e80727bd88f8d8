import { basename } from 'node:path';
import { createJsonFileSync } from '#base/files/json-file-sync.js';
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

/** Replaces `profile.json` as a whole; file-system errors are thrown. */
export function writeProfileMetadata(profileRoot: string, metadata: JsonRecord): PathResult {
  const resolved = resolveWithinRoot(profileRoot, METADATA_FILE);
  const file = resolved.ok ? revalidateWithinRoot(resolved) : resolved;
  if (file.ok) openFile(file.path).write(metadata);
  return file;
}

/** Null when the file is missing, damaged or out of reach. */
export function readMetadata(profileRoot: string): JsonRecord | null {
  const file = resolveWithinRoot(profileRoot, METADATA_FILE);
  if (!file.ok) return null;
  try {
    return openFile(file.path).read();
  } catch {
    return null;
  }
}

function openFile(path: string) {
  return createJsonFileSync<JsonRecord | null>({
    path,
    parse(value) {
      if (!isRecord(value)) throw new Error('Not the metadata of a profile');
      return value;
    },
    empty: () => null,
    staysWhenLost: true,
  });
}
