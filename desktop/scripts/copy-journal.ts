import { existsSync } from 'node:fs';
import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing } from '../../src/backend/base/files/json-file.js';
import { writeFileAtomic } from '../../src/backend/base/files/write-atomic.js';
import { validateLegacyPathId } from '../../src/backend/base/paths/path-policy.js';
import { openIndexFile } from '../../src/backend/server/utils/legacy/notebook/index-file.js';
import { locateBody } from '../../src/backend/server/utils/legacy/notebook/notebook-files.js';
import type { NotebookDomain, NotebookPageMeta } from '../../src/shared/notebook.js';

type JournalCopy = { sourceId: string; targetId: string; usersRoot: string };

const JOURNAL = 'Journal';

/**
 * Copies the journal of one profile into the notebook of another, page by page; what is there already stays. Throws before
 * anything is written when a list is missing or damaged.
 */
export async function copyJournal(
  { sourceId, targetId, usersRoot }: JournalCopy,
  print: (line: string) => void,
): Promise<void> {
  const source = notebookOf(usersRoot, sourceId);
  const target = notebookOf(usersRoot, targetId);
  const sourceIndex = join(source, 'pages.json');
  if (!existsSync(sourceIndex)) throw new Error(`Source pages index not found: ${sourceIndex}`);
  const sourcePages = await readWhole<NotebookPageMeta>(sourceIndex);
  const targetPages = await readWhole<NotebookPageMeta>(join(target, 'pages.json'));
  const targetDomains = await readWhole<NotebookDomain>(join(target, 'domains.json'));

  const journal = sourcePages.filter(({ breadcrumb }) => breadcrumb?.domain === JOURNAL);
  print(`Source ${sourceId}: ${journal.length} Journal pages found.`);
  // An id that could lead elsewhere ends the copy here, before it has begun.
  for (const { id } of journal) locateBody(source, id);

  await mkdir(join(target, 'content'), { recursive: true });
  if (!targetDomains.some(({ name }) => name === JOURNAL)) {
    const id = `journal-${Date.now().toString(36)}`;
    const domain = { id, name: JOURNAL, profileId: targetId, subdomains: [] };
    await writeJson(join(target, 'domains.json'), [...targetDomains, domain]);
    print(`Created Journal domain in ${targetId}.`);
  }

  const knownIds = new Set(targetPages.map(({ id }) => id));
  const counts = { copied: 0, skipped: 0, missing: 0 };
  for (const page of journal) {
    if (knownIds.has(page.id)) {
      counts.skipped += 1;
      continue;
    }
    if (!(await copyText(locateBody(source, page.id), locateBody(target, page.id)))) counts.missing += 1;
    targetPages.push({ ...page, breadcrumb: { ...page.breadcrumb, identity: targetId } });
    knownIds.add(page.id);
    counts.copied += 1;
  }
  await writeJson(join(target, 'pages.json'), targetPages);
  const { copied, skipped, missing } = counts;
  print(`Done. Copied ${copied}, skipped ${skipped} (already present), ${missing} content file(s) missing.`);
  print(`Originals in ${sourceId} are untouched.`);
}

function notebookOf(usersRoot: string, profileId: string): string {
  const id = validateLegacyPathId(profileId);
  if (!id.ok) throw new Error(`Not a profile id: ${profileId}`);
  return join(usersRoot, id.value, 'notebooks');
}

async function readWhole<Item>(path: string): Promise<Item[]> {
  return openIndexFile<Item>(path)
    .readWhole()
    .catch((error) => {
      throw new Error(`${path} cannot be read, so nothing was copied.`, { cause: error });
    });
}

/** Answers whether there was one. */
async function copyText(from: string, to: string): Promise<boolean> {
  try {
    await writeFileAtomic(to, await readFile(from));
    return true;
  } catch (error) {
    if (isMissing(error)) return false;
    throw error;
  }
}

function writeJson(path: string, value: object): Promise<void> {
  return writeFileAtomic(path, JSON.stringify(value, null, 2));
}
