/*
 * Copies journal pages between two profiles in three stages: checks, then texts, then records. The
 * lists are read and the ids tested first, so that bad input stops the run while the target is
 * still untouched. Texts go before records: a run that breaks off between them leaves texts that
 * no new record names, and the next run copies those pages again. The source is only read.
 */
import { existsSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { systemClock } from '#base/clock/clock.js';
import { isMissing } from '#base/files/json-file.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { validateLegacyPathId } from '#base/paths/path-policy.js';
import { isJournalEntry, JOURNAL } from '#shared/notebook/journal.js';
import { openIndexFile } from '../../src/backend/server/utils/legacy/notebook/index-file.js';
import { addPlaces, findDomain } from '../utils/knowledge/notebook/domain-records.js';
import { createNotebookFiles, type NotebookFiles } from '../utils/knowledge/notebook/notebook-files.js';
import { createNotebookIndex } from '../utils/knowledge/notebook/notebook-index.js';
import { readPageRecord } from '../utils/knowledge/notebook/notebook-records.js';

type JournalCopy = { sourceId: string; targetId: string; usersRoot: string };

/**
 * Copies the journal of one profile into the notebook of another, page by page; what is there already stays, and so does
 * what the application writes meanwhile. Throws before anything is written when a list is missing or damaged.
 */
export async function copyJournal(
  { sourceId, targetId, usersRoot }: JournalCopy,
  print: (line: string) => void,
): Promise<void> {
  const sourceList = join(locateProfile(usersRoot, sourceId), 'notebooks', 'pages.json');
  // `readWhole` lets a missing file pass, as for a target that has no `domains.json` yet. For the
  // source that would look like a journal without pages, so its list has to exist.
  if (!existsSync(sourceList)) throw new Error(`Source pages index not found: ${sourceList}`);
  const sourcePages = await readWhole(sourceList);
  const source = openFiles(usersRoot, sourceId);
  const target = openFiles(usersRoot, targetId);
  // The contents are not used; reading them makes a damaged list throw now, before the first
  // write.
  for (const name of ['pages.json', 'domains.json']) await readWhole(target.locate(name));

  // Entries that yield no record are dropped. The records are made for the target, so a breadcrumb
  // with the identity `old` arrives with `me`.
  const journal = sourcePages
    .flatMap((page) => readPageRecord(page, targetId) ?? [])
    .filter((page) => isJournalEntry(page));
  print(`Source ${sourceId}: ${journal.length} Journal pages found.`);
  // An id that could lead elsewhere ends the copy here, before it has begun.
  for (const { id } of journal) source.locateText(id);

  const index = createNotebookIndex({
    profileId: targetId,
    files: target,
    clock: systemClock,
    debugLog() {},
  });
  const { pages: knownPages } = await index.read();
  // Leaves out pages the target already has, so that their texts there are not overwritten.
  const entries = journal.filter(({ id }) => !knownPages.has(id));
  let missing = 0;
  for (const { id } of entries) {
    // A page without a text is counted, and its record is copied nevertheless.
    if (!(await copyText(source.locateText(id), target.locateText(id)))) missing += 1;
  }
  // Judged again by the records given to the change, because the application may have added the
  // domain or a page since the first look. An empty list adds nothing.
  const { domains, pages } = await index.change((records) => ({
    domains: findDomain(records, JOURNAL) ? [] : addPlaces([], targetId, [{ domain: JOURNAL }]),
    pages: entries.filter(({ id }) => !records.pages.has(id)),
  }));
  await index.fold();
  if (domains.length > 0) print(`Created Journal domain in ${targetId}.`);
  // Counted from what was really added: with 2 journal pages a first run adds 2 and skips 0, a
  // second adds 0 and skips 2.
  const skipped = journal.length - pages.length;
  print(
    `Done. Copied ${pages.length}, skipped ${skipped} (already present), ${missing} content file(s) missing.`,
  );
  print(`Originals in ${sourceId} are untouched.`);
}

/**
 * The id is checked before it becomes part of a path. A relative `usersRoot` is resolved from the
 * working directory.
 */
function locateProfile(usersRoot: string, profileId: string): string {
  const id = validateLegacyPathId(profileId);
  if (!id.ok) throw new Error(`Not a profile id: ${profileId}`);
  return join(resolve(usersRoot), id.value);
}

function openFiles(usersRoot: string, profileId: string): NotebookFiles {
  const profileDir = locateProfile(usersRoot, profileId);
  // Neither profile is created here, so a mistyped target ends in an error instead of a new
  // folder.
  if (!existsSync(profileDir)) throw new Error(`There is no profile ${profileId}`);
  return createNotebookFiles(profileDir);
}

function readWhole(path: string): Promise<unknown[]> {
  return openIndexFile(path)
    .readWhole()
    .catch((error) => {
      // The message holds only as long as this is called before the first write, so later calls
      // would need another one.
      throw new Error(`${path} cannot be read, so nothing was copied.`, { cause: error });
    });
}

/** Answers whether there was one. */
async function copyText(from: string, to: string): Promise<boolean> {
  try {
    // Read without an encoding, so the bytes arrive unchanged.
    await writeFileAtomic(to, await readFile(from));
    return true;
  } catch (error) {
    // Only a missing source file counts as no text. Any other failure ends the copy before the
    // records are changed.
    if (isMissing(error)) return false;
    throw error;
  }
}
