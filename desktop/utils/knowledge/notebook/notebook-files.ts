import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { readIfPresent } from '../../../../src/backend/base/files/json-file.js';
import { fileQueue } from '../../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../../src/backend/base/files/write-atomic.js';
import {
  resolveWithinRoot,
  validateLegacyPathId,
  validatePathId,
} from '../../../../src/backend/base/paths/path-policy.js';
import { hashText } from '../../../../src/shared/hash-text.js';

export type NotebookFiles = ReturnType<typeof createNotebookFiles>;

/** Somebody else has written the page since the text was read that is to replace it. */
export class PageChangedError extends Error {
  constructor() {
    super('The page has been changed meanwhile');
  }
}

/** The files of one profile's notebook. */
export function createNotebookFiles(profileDir: string) {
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

  async function replaceText(pageId: string, text: string, baseHash?: string): Promise<void> {
    await fileQueue.run(locateText(pageId), async () => {
      if (baseHash !== undefined) {
        const current = await readText(pageId);
        // The same text again comes from a save whose first answer was lost.
        if (current !== text && (await hashText(current)) !== baseHash) throw new PageChangedError();
      }
      await writeFileAtomic(locateText(pageId), text);
    });
  }

  async function removeText(pageId: string): Promise<void> {
    // Other programs, such as virus scanners, may hold a file for a moment; only the recursive way waits for them.
    const remove = () => rm(locateText(pageId), { force: true, recursive: true, maxRetries: 3 });
    await fileQueue.run(locateText(pageId), remove);
  }

  return {
    memoryRoot: join(profileDir, 'memories'),
    locate,
    locateText,
    readText,
    createText,
    replaceText,
    removeText,
  };
}
