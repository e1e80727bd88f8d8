import { join } from 'node:path';
import { normalizeText } from '../../shared/keystone-text.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '../../shared/unknown-values.js';
import { readIfPresent } from '../base/files/json-file.js';
import { parseJsonLines } from '../base/files/json-lines.js';
import { wasSetAside } from '../base/files/set-aside.js';
import type { MemoryEntry } from './memory-entry.js';

/** What one index says of its projects, folders or keystones, by id, name or text. */
type Marks = {
  shared: Set<string>;
  kept: Set<string>;
  /** False when the index cannot be read or follows a damaged one: a mark may be lost. */
  isWhole: boolean;
};
type Mark = { key: string; isKept: boolean };

const PROJECT_TAG = 'project:';
const FOLDER_TAG = 'domain:';
/** Enough to know a text again, and little to compare with every memory. */
const KEY_LENGTH = 200;

/**
 * Tells the memories that the user shares with assistants outside, as the files say now: for programs that read the
 * store on their own. Ask after reading the memories, so that a mark which is set meanwhile counts.
 *
 * Throws when the keystones cannot be read: any memory may say the same as a private one. Once the application has set
 * a damaged index aside, its owner knows that the marks are gone.
 */
export async function readMemoryFilter(options: {
  profileDir: string;
  memoryRoot: string;
}): Promise<(entry: MemoryEntry) => boolean> {
  const { profileDir, memoryRoot } = options;
  const [projects, folders] = await Promise.all([
    orUnknown(readProjectMarks(profileDir)),
    orUnknown(readFolderMarks(profileDir)),
  ]);
  const keystones = await readKeystoneMarks(memoryRoot, projects).catch((cause) => {
    throw new Error('No memories are shown, as it cannot be read now which of them are private', { cause });
  });

  function isKeptTag(tag: string): boolean {
    if (tag.startsWith(PROJECT_TAG)) return isKept(projects, tag.slice(PROJECT_TAG.length));
    return tag.startsWith(FOLDER_TAG) && isKept(folders, tag.slice(FOLDER_TAG.length));
  }

  function isKeptText({ type, content }: MemoryEntry): boolean {
    // A copy of a keystone, which counts only as long as the index has it.
    const isCopy = type === 'keystone';
    if (!isCopy && keystones.kept.size === 0) return false;
    const key = keyOf(content);
    return keystones.kept.has(key) || (isCopy && !keystones.shared.has(key));
  }

  return (entry) => !entry.tags?.some(isKeptTag) && !isKeptText(entry);
}

/** Tells the projects that the user shares with assistants outside, by id. */
export async function readProjectFilter(profileDir: string): Promise<(projectId: string) => boolean> {
  const projects = await orUnknown(readProjectMarks(profileDir));
  return (projectId) => !isKept(projects, projectId);
}

function isKept({ shared, kept, isWhole }: Marks, key: string): boolean {
  return kept.has(key) || !(isWhole || shared.has(key));
}

/** Of an index that cannot be read, nothing is known to be shared. */
function orUnknown(reading: Promise<Marks>): Promise<Marks> {
  return reading.catch(() => ({ shared: new Set(), kept: new Set(), isWhole: false }));
}

async function readMarks(path: string, read: (index: unknown) => Mark[]): Promise<Marks> {
  const text = await readIfPresent(path);
  const marks = read(text === null ? null : JSON.parse(text));
  const keysOf = (wanted: boolean) =>
    new Set(marks.flatMap(({ key, isKept }) => (isKept === wanted ? key : [])));
  return { shared: keysOf(false), kept: keysOf(true), isWhole: !(await wasSetAside(path)) };
}

function readProjectMarks(profileDir: string): Promise<Marks> {
  return readMarks(join(profileDir, 'projects_index.json'), (index) => {
    const { projects, deletedPrivateIds } = index === null ? { projects: [] } : recordOf(index);
    return [
      ...recordsOf(projects).map(({ id, isPrivate }) => ({ key: textOf(id), isKept: Boolean(isPrivate) })),
      ...listOf(deletedPrivateIds).map((id) => ({ key: textOf(id), isKept: true })),
    ];
  });
}

async function readFolderMarks(profileDir: string): Promise<Marks> {
  const notebookDir = join(profileDir, 'notebooks');
  // Before the list, which takes the changes in and then removes their file.
  const changes = parseJsonLines((await readIfPresent(join(notebookDir, 'pages-changes.jsonl'))) ?? '');
  return readMarks(join(notebookDir, 'domains.json'), (index) => {
    const folders = new Map((index === null ? [] : recordsOf(index)).map((folder) => [folder.id, folder]));
    for (const change of changes.map(recordOf)) {
      for (const folder of listOf(change.domains).filter(isRecord)) folders.set(folder.id, folder);
      for (const id of listOf(change.deletedDomainIds)) folders.delete(id);
    }
    return Array.from(folders.values(), ({ name, isPrivate }) => ({
      key: textOf(name),
      isKept: Boolean(isPrivate),
    }));
  });
}

/** Only what the user has approved is shared; proposals may hold anything. */
function readKeystoneMarks(memoryRoot: string, projects: Marks): Promise<Marks> {
  return readMarks(join(memoryRoot, 'Keystone', 'keystone_index.json'), (index) => {
    if (index !== null && !isRecord(index)) throw new TypeError('Not a keystone index');
    return ['approved', 'pending', 'deleted'].flatMap((list) =>
      recordsOf(index?.[list] ?? []).flatMap(({ content, sensitivity, projectId }) => {
        const project = textOf(projectId);
        const isPrivate =
          String(sensitivity).toLowerCase() === 'high' || (project !== '' && isKept(projects, project));
        const key = keyOf(textOf(content));
        return key && (isPrivate || list === 'approved') ? { key, isKept: isPrivate } : [];
      }),
    );
  });
}

function recordsOf(list: unknown): JsonRecord[] {
  if (!Array.isArray(list)) throw new TypeError('Not a list');
  return list.filter(isRecord);
}

function keyOf(text: string): string {
  return normalizeText(text.slice(0, 2 * KEY_LENGTH))
    .slice(0, KEY_LENGTH)
    .toLowerCase();
}
