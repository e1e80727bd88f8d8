import { readdir, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { isMissing, readIfPresent } from '#base/files/json-file.js';
import { parseJsonLines } from '#base/files/json-lines.js';
import { parseJson } from '#base/files/parse-json.js';
import { wasSetAside } from '#base/files/set-aside.js';
import { normalizeText } from '#shared/memory/keystone-text.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { GRAPH_FOLDERS, RECOVERY_FOLDER } from '../graphs/graph-store.js';
import { DELETED_TAG } from '../records/memory-entry.js';
import {
  FOR_USER,
  folderIdMark,
  folderMark,
  graphMark,
  hashMark,
  keystoneMark,
  listNameMarks,
  type MarkedRecord,
  marksOf,
  PRIVATE,
  projectMark,
  projectNameMark,
  talkMark,
  UNNOTED,
} from './marked-record.js';

export type PrivacyMarks = {
  /**
   * Whether programs outside may be told of a record, of whatever store. `ownMark` keeps nothing from whoever asks: it is that of
   * the place where they work.
   */
  isShared(record: MarkedRecord, ownMark?: string): boolean;
  /** The same marks with folders named by their ids, for records that are kept for longer than folders keep their names. */
  toLasting(marks: readonly string[]): string[];
  /** How the private keystones begin, in small letters, with their marks. */
  keptTexts: ReadonlyMap<string, string>;
  /** Why no memory is shared now: any may say the same as a private keystone, and nobody can tell which those are. */
  problem?: unknown;
};

/**
 * What the indexes of projects, folders and keystones say of each mark. One that they do not know is shared, unless
 * the index for its kind is among the broken ones: then nobody can tell.
 */
type KnownMarks = {
  isKept: Map<string, boolean>;
  brokenIndexes: string[];
  /** The index of projects is whole, and knows nothing of what an earlier one said. */
  followsLostIndex?: boolean;
  /** Some of the names are known by their hashes alone. */
  hasForgottenNames?: boolean;
};

type Texts = { shared: Set<string>; kept: Map<string, string> };

type Places = { profileDir: string; memoryRoot: string };

type MarksOptions = {
  /** By default above the memories. */
  profileDir?: string;
  /** Shares keystones that are private by nothing but their sensitivity, with all that says the same. */
  includesSensitive?: boolean;
};

/** Texts are compared by so many letters: enough to know one again, and little to compare with every memory. */
const KEY_LENGTH = 200;

/** A deleted graph has more in its name. */
const FILE_ENDING = /(?:-deleted-\d+-[\da-f]{8})?\.json$/;

const known = new Map<string, { version: string; marks: Promise<PrivacyMarks> }>();

/** What the user keeps from programs outside, as the profile's files say now. Unknown means private. */
export async function readPrivacyMarks(
  memoryRoot: string,
  { profileDir = dirname(memoryRoot), includesSensitive = false }: MarksOptions = {},
): Promise<PrivacyMarks> {
  const places = { memoryRoot, profileDir };
  // Asked for before the files are read: what changes meanwhile makes the next look read them again.
  const version = await readVersion(places);
  const key = `${memoryRoot}\n${includesSensitive}`;
  const last = known.get(key);
  if (last?.version === version) return last.marks;
  const marks = readMarks(places, includesSensitive);
  known.set(key, { version, marks });
  return marks;
}

const projectsFile = ({ profileDir }: Places) => join(profileDir, 'projects_index.json');
const foldersFile = ({ profileDir }: Places) => join(profileDir, 'notebooks', 'domains.json');
const folderChangesFile = ({ profileDir }: Places) => join(profileDir, 'notebooks', 'pages-changes.jsonl');
const keystonesFile = ({ memoryRoot }: Places) => join(memoryRoot, 'Keystone', 'keystone_index.json');

async function readVersion(places: Places): Promise<string> {
  const files = [projectsFile, foldersFile, folderChangesFile, keystonesFile].map((locate) => locate(places));
  // The folders as well: they change when a damaged file is set aside.
  const paths = new Set([...files, ...files.map((file) => dirname(file))]);
  const versions = Array.from(paths, async (path) => {
    const stats = await stat(path).catch(() => null);
    return stats && `${stats.ino} ${stats.size} ${stats.mtimeMs} ${stats.ctimeMs}`;
  });
  return (await Promise.all(versions)).join('\n');
}

async function readMarks(places: Places, includesSensitive: boolean): Promise<PrivacyMarks> {
  const marks: KnownMarks = {
    isKept: new Map([
      [PRIVATE, !includesSensitive],
      [FOR_USER, true],
      [UNNOTED, true],
      [DELETED_TAG, true],
      // What belongs to no project.
      [projectMark('global'), false],
    ]),
    // Of a folder that is gone, nobody knows any more whether it was private.
    brokenIndexes: [folderIdMark('')],
  };
  const folderIds = new Map<string, string>();
  const texts: Texts = { shared: new Set(), kept: new Map() };
  function isMarkKept(mark: string): boolean {
    const known = marks.isKept.get(mark);
    if (known !== undefined) return known;
    if (marks.brokenIndexes.some((kind) => mark.startsWith(kind))) return true;
    const names = listNameMarks(mark);
    const isNameKept = names.some(
      (name) => marks.isKept.get(name) || (marks.hasForgottenNames && marks.isKept.get(hashMark(name))),
    );
    // Thousands of records name the same project, and names take long to compare.
    if (names.length > 0) marks.isKept.set(mark, isNameKept);
    return isNameKept;
  }
  const isKept = (record: MarkedRecord, ownMark?: string) => {
    for (const mark of marksOf(record)) if (mark !== ownMark && isMarkKept(mark)) return true;
    return false;
  };

  await readIndex(marks, [projectMark(''), graphMark(''), talkMark('')], projectsFile(places), readProjects);
  if (marks.followsLostIndex) await keepFormerGraphs(marks, places.memoryRoot);
  await readIndex(marks, [folderMark('')], foldersFile(places), async (index) => {
    const changes = parseJsonLines((await readIfPresent(folderChangesFile(places))) ?? '');
    return readFolders(index, changes).flatMap(({ id, name, isPrivate }): Mark[] => {
      folderIds.set(folderMark(textOf(name)), folderIdMark(textOf(id)));
      return [folderMark(textOf(name)), folderIdMark(textOf(id))].map((mark) => [mark, Boolean(isPrivate)]);
    });
  });
  const toLasting = (list: readonly string[]) => list.map((mark) => folderIds.get(mark) ?? mark);
  try {
    const text = await readIfPresent(keystonesFile(places));
    if (text === null) marks.brokenIndexes.push(keystoneMark(''));
    else readKeystones(parseJson(text), { marks, texts, isKept });
  } catch (problem) {
    return {
      problem,
      toLasting,
      keptTexts: new Map(),
      isShared: (record, ownMark) => record.type === undefined && !isKept(record, ownMark),
    };
  }

  function repeatsKeystone({ type, content }: MarkedRecord): boolean {
    if (type === undefined || content === undefined) return false;
    // The memory that copies a keystone is shared only as long as the index shares that keystone.
    const isCopy = type === 'keystone';
    if (!isCopy && texts.kept.size === 0) return false;
    const key = keyOf(content);
    return texts.kept.has(key) || (isCopy && !texts.shared.has(key));
  }

  return {
    toLasting,
    keptTexts: texts.kept,
    isShared: (record, ownMark) => !isKept(record, ownMark) && !repeatsKeystone(record),
  };
}

type Mark = [mark: string, isKept: boolean];

async function readIndex(
  marks: KnownMarks,
  kinds: string[],
  path: string,
  read: (index: unknown) => Mark[] | Promise<Mark[]>,
): Promise<void> {
  let isWhole = false;
  try {
    const text = await readIfPresent(path);
    const index: unknown = text === null ? null : parseJson(text);
    // Two records of one name count as private when one of them is.
    for (const [mark, isKept] of await read(index)) {
      marks.isKept.set(mark, isKept || marks.isKept.get(mark) === true);
    }
    const { followsLostIndex, deletedPrivateIds, deletedProjects } = recordOf(index);
    if (listOf(deletedProjects).some((project) => recordOf(project).nameHashes))
      marks.hasForgottenNames = true;
    // Early versions had nothing tell which canvas had been that of a private project.
    if (listOf(deletedPrivateIds).length > 0) marks.brokenIndexes.push(talkMark(''));
    isWhole = index !== null && !followsLostIndex && !(await wasSetAside(path));
    if (followsLostIndex) marks.followsLostIndex = true;
  } catch {
    // Of an index that cannot be read, nothing is known to be shared.
  }
  if (!isWhole) marks.brokenIndexes.push(...kinds);
}

const ofGraph = (id: string, isPrivate: boolean): Mark[] =>
  [graphMark, talkMark].map((toMark) => [toMark(id), isPrivate]);

/**
 * Where the index of projects was lost, any of the canvases that it had may have been private, also those that are deleted.
 * What is said elsewhere, and on canvases of later projects, is as open as ever.
 */
async function keepFormerGraphs(marks: KnownMarks, memoryRoot: string): Promise<void> {
  for (const folder of [...GRAPH_FOLDERS, RECOVERY_FOLDER]) {
    const names = await readdir(join(memoryRoot, folder)).catch((error) => (isMissing(error) ? [] : null));
    if (!names) return;
    for (const name of names) {
      const mark = graphMark(name.replace(FILE_ENDING, ''));
      if (name.endsWith('.json') && !marks.isKept.has(mark)) marks.isKept.set(mark, true);
    }
  }
  marks.brokenIndexes = marks.brokenIndexes.filter((kind) => kind !== graphMark(''));
}

function readProjects(index: unknown): Mark[] {
  if (index === null) return [];
  const { projects, deletedPrivateIds, deletedProjects } = recordOf(index);
  return [
    ...recordsOf(projects).flatMap(({ id, name, isPrivate, primaryGraphId, folderName }): Mark[] => [
      [projectMark(textOf(id)), Boolean(isPrivate)],
      // Of the imported chats that it shows.
      [graphMark(textOf(id)), Boolean(isPrivate)],
      [projectNameMark(textOf(name)), Boolean(isPrivate)],
      [projectNameMark(textOf(folderName)), Boolean(isPrivate)],
      ...ofGraph(textOf(primaryGraphId), Boolean(isPrivate)),
      // A project's first graph is called like its folder, and may no longer be the primary one.
      ...ofGraph(textOf(folderName), Boolean(isPrivate)),
    ]),
    ...listOf(deletedPrivateIds).flatMap((id): Mark[] =>
      [projectMark, graphMark].map((toMark) => [toMark(textOf(id)), true]),
    ),
    ...listOf(deletedProjects)
      .map(recordOf)
      .flatMap(({ id, name, folderName, nameHashes }): Mark[] => {
        const wasPrivate = listOf(deletedPrivateIds).includes(id);
        if (!wasPrivate) return [[projectMark(textOf(id)), false]];
        // Some records know a project by nothing but its name.
        const names = [name, folderName].map(textOf).filter(Boolean).map(projectNameMark);
        return [...names, ...listOf(nameHashes).map(String)].map((mark) => [mark, true]);
      }),
  ];
}

/** A large notebook writes its list only now and then, and the changes at once. */
function readFolders(index: unknown, changes: unknown[]): JsonRecord[] {
  const folders = new Map((index === null ? [] : recordsOf(index)).map((folder) => [folder.id, folder]));
  for (const change of changes.map(recordOf)) {
    for (const folder of listOf(change.domains).filter(isRecord)) folders.set(folder.id, folder);
    for (const id of listOf(change.deletedDomainIds)) folders.delete(id);
  }
  return [...folders.values()];
}

/** Only what the user has approved is shared; proposals may hold anything. */
function readKeystones(
  index: unknown,
  { marks, texts, isKept }: { marks: KnownMarks; texts: Texts; isKept: (record: MarkedRecord) => boolean },
): void {
  if (!isRecord(index)) throw new TypeError('Not a keystone index');
  for (const list of ['approved', 'pending', 'deleted']) {
    for (const keystone of recordsOf(index[list] ?? [])) {
      const isPrivate = isKept(keystone);
      if (isPrivate || list !== 'approved') marks.isKept.set(keystoneMark(textOf(keystone.id)), true);
      const key = keyOf(textOf(keystone.content));
      if (key && isPrivate) texts.kept.set(key, keystoneMark(textOf(keystone.id)));
      else if (key && list === 'approved') texts.shared.add(key);
    }
  }
  for (const id of listOf(index.deletedPrivateIds)) marks.isKept.set(keystoneMark(textOf(id)), true);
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
