import { type FileHandle, open } from 'node:fs/promises';
import type { ZipSource } from '#base/archives/zip-writer.js';
import { parseJson } from '#base/files/parse-json.js';
import { isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import { isBlank } from '#store/shards/deleted-lines.js';
import { ENCRYPTED_API_KEY_FIELDS } from '../../../settings/settings.js';
import { MANIFEST_FILE } from '../profiles/backup-manifest.js';
import { blankValues } from '../profiles/disarm-profile.js';
import { type BackupCategory, findCategory, type ProfilePlaces } from './backup-categories.js';
import { type FoundFile, ifPresent, walkPart } from './backup-files.js';

/** `manifest.json` at the root of a backup, the last of its entries. */
export type BackupManifest = {
  version: '1.0';
  appVersion: string;
  /** ISO time at which the backup began. */
  date: string;
  categories: Record<string, { label: string; fileCount: number }>;
};

const MAX_WHOLE_BYTES = 2 ** 20;
/** So many files are read while one is packed: most are small, and waiting for the disk takes the longest. */
const FILES_AHEAD = 16;
/** The title of a chat from an import or a phone names its file, which stays when all that was said is deleted for good. */
const EMPTIED_CHAT = /^memories\/[^/]+\/(?:imported\/[^/]+|conversations\/[^/]+__mobile-[^/]+)\.jsonl$/;
/** Whoever finds the backup could otherwise act for the user, or pose as one of their phones. */
const SECRET_SETTINGS = [...ENCRYPTED_API_KEY_FIELDS, 'syncDevices'];

export function startManifest(appVersion: string, nowMs: number): BackupManifest {
  return { version: '1.0', appVersion, date: new Date(nowMs).toISOString(), categories: {} };
}

export function countFiles({ categories }: BackupManifest): number {
  return Object.values(categories).reduce((sum, { fileCount }) => sum + fileCount, 0);
}

/**
 * All files of the categories, and then the manifest, in which it counts them on the way. Fails on a file that is there
 * and cannot be read: a backup has everything, or there is none.
 */
export async function* appendBackupEntries(
  places: ProfilePlaces,
  categoryIds: string[],
  manifest: BackupManifest,
): AsyncGenerator<ZipSource> {
  const categories = [...new Set(categoryIds)].flatMap((id) => findCategory(id) ?? []);
  for (const { id, label } of categories) manifest.categories[id] = { label, fileCount: 0 };
  for await (const opened of readAhead(listFiles(categories, places))) {
    if (!opened) continue;
    manifest.categories[opened.categoryId]!.fileCount += 1;
    yield opened.source;
  }
  const content = Buffer.from(JSON.stringify(manifest, null, 2));
  yield { name: MANIFEST_FILE, modifiedAt: new Date(manifest.date), content };
}

type ListedFile = FoundFile & { categoryId: string };

/** Each name once. What a category needs of others comes last, so that it counts for its own one where that is chosen. */
async function* listFiles(categories: BackupCategory[], places: ProfilePlaces): AsyncGenerator<ListedFile> {
  const names = new Set<string>();
  for (const findParts of ['findParts', 'findCompanions'] as const) {
    for (const category of categories) {
      for (const part of (await category[findParts]?.(places)) ?? []) {
        for await (const file of walkPart(part)) {
          if (names.has(file.name)) continue;
          names.add(file.name);
          yield { ...file, categoryId: category.id };
        }
      }
    }
  }
}

type OpenedFile = { categoryId: string; source: ZipSource };

async function* readAhead(files: AsyncGenerator<ListedFile>): AsyncGenerator<OpenedFile | null> {
  const waiting: Promise<OpenedFile | null>[] = [];
  try {
    for await (const file of files) {
      const opening = openFile(file);
      // It is waited for below; until then its failure must not count as one that nobody hears of.
      opening.catch(() => {});
      waiting.push(opening);
      if (waiting.length === FILES_AHEAD) yield await waiting.shift()!;
    }
    while (waiting.length > 0) yield await waiting.shift()!;
  } finally {
    for (const opening of waiting) void opening.then(closeUnread, () => {});
  }
}

function closeUnread(opened: OpenedFile | null): void {
  const content = opened?.source.content;
  if (content && 'stream' in content) content.stream.destroy();
}

/** Null for one that has been deleted since it was listed, and for a chat of which nothing is left. */
async function openFile({ path, name, categoryId }: ListedFile): Promise<OpenedFile | null> {
  const file = await ifPresent(open(path));
  if (!file) return null;
  let isHandedOn = false;
  try {
    const { size, mtime: modifiedAt, mode } = await file.stat();
    const source = { name, modifiedAt, mode };
    if (size <= MAX_WHOLE_BYTES || findSecrets(name)) {
      const whole = await readWhole(file, size);
      const content = withoutSecrets(name, whole);
      if (EMPTIED_CHAT.test(name) && isBlank(content)) return null;
      return { categoryId, source: { ...source, content } };
    }
    isHandedOn = true;
    // What is added to it meanwhile belongs to the next backup.
    const stream = file.createReadStream({ end: size - 1, highWaterMark: 2 ** 18 });
    return { categoryId, source: { ...source, content: { size, stream } } };
  } finally {
    if (!isHandedOn) await file.close();
  }
}

async function readWhole(file: FileHandle, size: number): Promise<Buffer> {
  const buffer = Buffer.allocUnsafe(size);
  let filled = 0;
  while (filled < size) {
    const { bytesRead } = await file.read(buffer, filled, size - filled, filled);
    if (bytesRead === 0) break;
    filled += bytesRead;
  }
  return buffer.subarray(0, filled);
}

function withoutSecrets(name: string, content: Buffer): Buffer {
  const change = findSecrets(name);
  return change ? changeJson(content, change) : content;
}

/** Of the servers' variables the names stay, so that the user sees after an import which values are missing. */
function findSecrets(name: string): ((stored: JsonRecord) => JsonRecord) | null {
  if (name === 'settings/settings.json') return omitSecrets;
  return name.startsWith('other/mcp-server-env/') ? blankValues : null;
}

function omitSecrets(settings: JsonRecord): JsonRecord {
  return Object.fromEntries(Object.entries(settings).filter(([key]) => !SECRET_SETTINGS.includes(key)));
}

/** What cannot be read as JSON may hold a secret anywhere. */
function changeJson(content: Buffer, change: (stored: JsonRecord) => JsonRecord): Buffer {
  let stored: unknown;
  try {
    stored = parseJson(content.toString('utf8'));
  } catch {
    stored = null;
  }
  return Buffer.from(JSON.stringify(change(isRecord(stored) ? stored : {}), null, 2));
}
