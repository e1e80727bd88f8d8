import { join } from 'node:path';
import type { Clock } from '#base/clock/clock.js';
import { readIfPresent } from '#base/files/json-file.js';
import { rm } from '#base/files/rename-and-remove.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { resolveWithinRoot, validateLegacyPathId, validatePathId } from '#base/paths/path-policy.js';
import { findLoss, type TextChange } from '../../system/texts/replace-text.js';
import { openTextVersions } from '../../system/texts/text-versions.js';

export type NotebookFiles = ReturnType<typeof createNotebookFiles>;

/** The files of one profile's notebook. */
export function createNotebookFiles(profileDir: string, clock?: Clock) {
  /** Ask again for each use: a link may have come into the way. */
  function locate(name: string): string {
    const file = resolveWithinRoot(profileDir, `notebooks/${name}`);
    // With its `code`, as every error of the disk has one: the same may succeed later.
    if (!file.ok) throw Object.assign(new Error(file.error.message), { code: file.error.code });
    return file.path;
  }

  /** Throws for an id that cannot name a file. */
  function locateText(pageId: string, validate = validateLegacyPathId): string {
    const valid = validate(pageId);
    if (!valid.ok) throw new Error(`Invalid notebook page id "${pageId}": ${valid.error.message}`);
    return locate(`content/${valid.value}.html`);
  }

  async function readText(pageId: string): Promise<string> {
    return (await readIfPresent(locateText(pageId))) ?? '';
  }

  /** Older pages have ids that no new one may get. */
  async function createText(pageId: string, text: string): Promise<void> {
    await writeFileAtomic(locateText(pageId, validatePathId), text);
  }

  /** Throws a `TextChangedError` where the new text does not know the present one. */
  async function replaceText(pageId: string, change: Omit<TextChange, 'stored'>): Promise<void> {
    await fileQueue.run(locateText(pageId), async () => {
      const stored = await readText(pageId);
      const loss = findLoss({ stored, ...change });
      if (loss) await openVersions(pageId).keep(stored, loss);
      await writeFileAtomic(locateText(pageId), change.next);
    });
  }

  /** What the page was before. */
  function openVersions(pageId: string) {
    locateText(pageId);
    return openTextVersions(locate(`versions/${pageId}`), clock);
  }

  async function removeText(pageId: string): Promise<void> {
    // Other programs, such as virus scanners, may hold a file for a moment; only the recursive way waits for them.
    const remove = () => rm(locateText(pageId), { force: true, recursive: true });
    await fileQueue.run(locateText(pageId), async () => {
      await openVersions(pageId).remove();
      await remove();
    });
  }

  return {
    profileDir,
    memoryRoot: join(profileDir, 'memories'),
    locate,
    locateText,
    readText,
    createText,
    replaceText,
    openVersions,
    removeText,
  };
}
