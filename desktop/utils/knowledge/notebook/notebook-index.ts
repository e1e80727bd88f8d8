import { createReadStream, statSync } from 'node:fs';
import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { toFileVersion } from '#base/files/file-version.js';
import { isMissing, readIfPresent } from '#base/files/json-file.js';
import { appendJsonLines, parseJsonLines } from '#base/files/json-lines.js';
import { mapInGroups } from '#base/files/map-in-groups.js';
import { readAtRest } from '#base/files/read-at-rest.js';
import { readJsonItems } from '#base/files/read-json-items.js';
import { renameIf, rm, rmIf } from '#base/files/rename-and-remove.js';
import { rescueJson } from '#base/files/rescue-json.js';
import { setAside } from '#base/files/set-aside.js';
import { fileQueue } from '#base/files/work-queue.js';
import { temporaryName, writeFileAtomic } from '#base/files/write-atomic.js';
import { createSharedRun } from '#base/processes/shared-run.js';
import type { NotebookDomain, NotebookPageMeta } from '#shared/notebook/notebook.js';
import { listOf } from '#shared/values/unknown-values.js';
import { addDecisionProjects } from './decision-projects.js';
import { completeDomains } from './domain-records.js';
import { jsonParts } from './json-parts.js';
import { findLostPages } from './lost-pages.js';
import type { NotebookFiles } from './notebook-files.js';
import { readDomainRecord, readPageRecord } from './notebook-records.js';
import { createToldRecords } from './told-records.js';

/** By id, in the order of creation. */
export type NotebookRecords = {
  pages: Map<string, NotebookPageMeta>;
  domains: Map<string, NotebookDomain>;
};

/** Whole records, new or changed. What stands in one change happens as a whole or not at all. */
export type NotebookChange = {
  pages?: NotebookPageMeta[];
  domains?: NotebookDomain[];
  deletedPageIds?: string[];
  deletedDomainIds?: string[];
};

export type NotebookIndex = ReturnType<typeof createNotebookIndex>;

/** Up to here `pages.json` is written with each change, and indented. */
export const PRETTY_INDEX_MAX_PAGES = 2000;

const FOLD_AFTER_QUIET_MS = 60_000;
const REMOVAL_GROUP_SIZE = 16;
const PAGES_FILE = 'pages.json';
const DOMAINS_FILE = 'domains.json';
const CHANGES_FILE = 'pages-changes.jsonl';
/** Beside the pages' texts: without the list, nobody knew any more which folders are private. */
const DOMAINS_COPY = 'content/domains.json';

type IndexOptions = {
  profileId: string;
  files: NotebookFiles;
  clock: Clock;
  debugLog: DebugLog;
  /** Hears of each change before it is in the records. */
  onChange?: (change: Required<NotebookChange>, before: NotebookRecords) => void;
};

/**
 * The lists of one notebook's pages and domains. Writing a large `pages.json` takes too long for each change, so a
 * change first becomes a line of `pages-changes.jsonl` and is folded in later. Applying a line twice does no harm. Another
 * process may do the same: between a look at a file and its replacement, nothing waits.
 */
export function createNotebookIndex({ profileId, files, clock, debugLog, onChange }: IndexOptions) {
  const deletedPageIds = new Set<string>();
  const damagedFiles = new Set<string>();
  const toldRecords = createToldRecords(files.memoryRoot);
  let records: NotebookRecords = { pages: new Map(), domains: new Map() };
  /** Of the files that `records` were read from. */
  let knownVersions: Record<string, string> = {};
  /** How much of the changes is in them. */
  let knownChangesSize = 0;
  let cancelFold = () => {};

  const inTurn = <T>(task: () => Promise<T>) => fileQueue.run(files.locate(DOMAINS_FILE), task);

  /** What whoever asks may know of. */
  async function read(): Promise<NotebookRecords> {
    return toldRecords.pick(isKnown() ? records : await inTurn(load));
  }

  /**
   * `decide` sees the records as they are when its turn comes, private ones too, and alters none. What it answers is
   * written.
   */
  async function change<Decision extends NotebookChange>(
    decide: (records: NotebookRecords) => Decision,
  ): Promise<Decision> {
    const decision = await inTurn(async () => {
      const current = await load();
      const decision = decide(current);
      const { pages = [], domains = [], deletedPageIds = [], deletedDomainIds = [] } = decision;
      const change = { pages, domains, deletedPageIds, deletedDomainIds };
      if (Object.values(change).every((list) => list.length === 0)) return decision;
      await append(change);
      onChange?.(change, current);
      apply(current, change);
      toldRecords.forget();
      return decision;
    });
    await removeDeletedTexts();
    // The change is safe by now, so an index that another program holds open must not make it fail.
    if (records.pages.size <= PRETTY_INDEX_MAX_PAGES) await fold().catch(foldLater);
    else foldLater();
    return decision;
  }

  async function append(change: Required<NotebookChange>): Promise<void> {
    const file = files.locate(CHANGES_FILE);
    const length = Buffer.byteLength(JSON.stringify(change)) + 1;
    const write = () => appendJsonLines(file, [change], { isFlushed: true });
    await write();
    // Another process may have folded the file in and removed it just then.
    while (sizeOf(file) < length) await write();
    // What others have written there makes a difference, and is read with the next look.
    knownChangesSize += length;
  }

  /** Brings `pages.json` and `domains.json` up to date. Many changes at once share one run. */
  const fold = createSharedRun(async () => {
    await fileQueue.run(files.locate(PAGES_FILE), async () => {
      await removeDeletedTexts();
      const snapshot = await inTurn(takeSnapshot);
      if (snapshot.changesSize === 0) return;
      const draft = temporaryName(files.locate(PAGES_FILE));
      try {
        // Not in turn: pages are created and saved meanwhile.
        await writeFileAtomic(draft, await toJson(snapshot.pages));
        await inTurn(() => publish(draft, snapshot));
      } finally {
        await rm(draft, { force: true });
      }
    });
  });

  function foldLater(): void {
    cancelFold();
    cancelFold = clock.after(FOLD_AFTER_QUIET_MS, () => void fold().catch(foldLater));
  }

  async function takeSnapshot() {
    const { pages, domains } = await load();
    return {
      pages: [...pages.values()],
      domains: [...domains.values()],
      versions: knownVersions,
      changesSize: knownChangesSize,
    };
  }

  async function publish(draft: string, snapshot: Awaited<ReturnType<typeof takeSnapshot>>): Promise<void> {
    const domainsFile = files.locate(DOMAINS_FILE);
    const domains = JSON.stringify(snapshot.domains, null, 2);
    if (domains !== (await readIfPresent(domainsFile))) {
      if (versionOf(DOMAINS_FILE) !== snapshot.versions[DOMAINS_FILE]) return foldLater();
      if (damagedFiles.delete(DOMAINS_FILE)) setAside(domainsFile, { isRescued: true });
      await writeFileAtomic(domainsFile, domains);
      await writeFileAtomic(files.locate(DOMAINS_COPY), domains);
    }
    const pagesFile = files.locate(PAGES_FILE);
    let replacedVersion = snapshot.versions[PAGES_FILE];
    const isReplaced = await renameIf(draft, pagesFile, () => {
      // Another program has written the file meanwhile; its pages must not be lost.
      if (versionOf(PAGES_FILE) !== replacedVersion) return false;
      if (damagedFiles.delete(PAGES_FILE)) setAside(pagesFile, { isRescued: true });
      replacedVersion = versionOf(PAGES_FILE);
      return true;
    });
    if (!isReplaced) return foldLater();
    knownVersions = readVersions();

    const changesFile = files.locate(CHANGES_FILE);
    const isFolded = await rmIf(changesFile, () => sizeOf(changesFile) === snapshot.changesSize);
    if (!isFolded) return foldLater();
    knownChangesSize = 0;
  }

  async function load(): Promise<NotebookRecords> {
    if (isKnown()) return records;
    const versions = readVersions();
    // Whoever reads meanwhile waits for the new records.
    knownVersions = {};
    const loaded = {
      pages: await readRecords(PAGES_FILE, (value) => readPageRecord(value, profileId)),
      domains: await readRecords(DOMAINS_FILE, (value) => readDomainRecord(value, profileId)),
    };
    const text = (await readIfPresent(files.locate(CHANGES_FILE))) ?? '';
    const changes = parseJsonLines(text);
    // Written by `change`.
    for (const change of changes) apply(loaded, change as Required<NotebookChange>);
    if (changes.length > 0) foldLater();
    knownChangesSize = Buffer.byteLength(text);
    const isLost = isListGone() || (loaded.pages.size > 0 && loaded.domains.size === 0);
    if (isLost || damagedFiles.size > 0) await recover(loaded);
    const decisions = await addDecisionProjects(files, loaded.pages.values());
    if (decisions.length > 0) await keep(loaded, { pages: decisions });
    loaded.domains = completeDomains(loaded, { profileId, isDamaged: damagedFiles.size > 0 });
    records = loaded;
    knownVersions = versions;
    return records;
  }

  /** The list of pages is written right after that of the folders, so that it is never missing by itself. */
  function isListGone(): boolean {
    return (
      !sizeOf(files.locate(PAGES_FILE)) &&
      [DOMAINS_FILE, DOMAINS_COPY].some((name) => sizeOf(files.locate(name)) > 0)
    );
  }

  /** What is found again is written at once, so that the damaged files are set aside and their owner told. */
  async function recover(loaded: NotebookRecords): Promise<void> {
    const copies = await readRecords(DOMAINS_COPY, (value) => readDomainRecord(value, profileId));
    const hasLostPages = damagedFiles.has(PAGES_FILE) || isListGone();
    const lost = hasLostPages && (await findLostPages(files, profileId, loaded.pages));
    const { pages, domains } = lost || { pages: [], domains: [] };
    const missing = [...copies.values()].filter(({ id }) => !loaded.domains.has(id));
    await keep(loaded, { pages, domains: [...missing, ...domains] });
  }

  async function keep(loaded: NotebookRecords, found: NotebookChange): Promise<void> {
    const change = { pages: [], domains: [], deletedPageIds: [], deletedDomainIds: [], ...found };
    apply(loaded, change);
    try {
      await append(change);
      void fold().catch(foldLater);
    } catch {
      // Where nothing can be written, the pages can at least be read.
      debugLog('[notebook] the damaged lists stay');
    }
  }

  function apply({ pages, domains }: NotebookRecords, change: Required<NotebookChange>): void {
    for (const page of change.pages) {
      pages.set(page.id, page);
      deletedPageIds.delete(page.id);
    }
    for (const domain of change.domains) domains.set(domain.id, domain);
    for (const id of change.deletedDomainIds) domains.delete(id);
    for (const id of change.deletedPageIds) {
      pages.delete(id);
      deletedPageIds.add(id);
    }
  }

  /** Of a damaged file, what can still be read. */
  async function readRecords<T extends { id: string }>(
    name: string,
    readRecord: (value: unknown) => T | null,
  ): Promise<Map<string, T>> {
    const path = files.locate(name);
    const { found, isDamaged } = await readAtRest(
      path,
      () => readWhole(path, readRecord),
      (read) => read.isDamaged,
    );
    damagedFiles.delete(name);
    if (!isDamaged) return found;
    debugLog('[notebook] a list is damaged', name);
    damagedFiles.add(name);
    for (const value of listOf(await rescueJson((await readIfPresent(path)) ?? ''))) {
      const record = readRecord(value);
      if (record) found.set(record.id, record);
    }
    return found;
  }

  /** With all that comes before the damage. */
  async function readWhole<T extends { id: string }>(path: string, readRecord: (value: unknown) => T | null) {
    const found = new Map<string, T>();
    try {
      for await (const { key, value } of readJsonItems(createReadStream(path))) {
        if (key !== undefined) throw new TypeError('Not a list');
        const record = readRecord(value);
        if (record) found.set(record.id, record);
      }
    } catch (error) {
      if (isMissing(error)) return { found, isDamaged: false };
      if (!(error instanceof SyntaxError || error instanceof TypeError)) throw error;
      return { found, isDamaged: true };
    }
    return { found, isDamaged: false };
  }

  function isKnown(): boolean {
    return (
      sizeOf(files.locate(CHANGES_FILE)) === knownChangesSize &&
      [PAGES_FILE, DOMAINS_FILE].every((name) => versionOf(name) === knownVersions[name])
    );
  }

  function readVersions(): Record<string, string> {
    return Object.fromEntries([PAGES_FILE, DOMAINS_FILE].map((name) => [name, versionOf(name)]));
  }

  function versionOf(name: string): string {
    return toFileVersion(statSync(files.locate(name), { throwIfNoEntry: false }));
  }

  /** Also after a start, when the run before ended in the middle of it. */
  async function removeDeletedTexts(): Promise<void> {
    await mapInGroups([...deletedPageIds], REMOVAL_GROUP_SIZE, async (id) => {
      await files.removeText(id).catch(() => debugLog('[notebook] the text of a deleted page stays'));
      deletedPageIds.delete(id);
    });
  }

  return { read, change, fold };
}

function sizeOf(path: string): number {
  return statSync(path, { throwIfNoEntry: false })?.size ?? 0;
}

async function toJson(pages: NotebookPageMeta[]): Promise<string | Buffer> {
  if (pages.length <= PRETTY_INDEX_MAX_PAGES) return JSON.stringify(pages, null, 2);
  const parts: Buffer[] = [];
  for await (const part of jsonParts(pages)) parts.push(Buffer.from(part));
  return Buffer.concat(parts);
}
