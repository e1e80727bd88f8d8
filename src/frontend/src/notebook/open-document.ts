import { hashText } from '../../../shared/hash-text.js';
import type { NotebookPage } from '../../../shared/notebook.js';
import { createSaveSequencer } from '../lib/save-sequencer.js';
import { listKeptChanges } from './kept-changes.js';
import { askNotebook, pagePath } from './notebook-requests.js';
import { createPageDocument, type PageDocument } from './page-document.js';
import { storeDataImages } from './page-images.js';

/** One for the whole window: a page that is opened again must not come before its last save. */
const queue = createSaveSequencer();
/** Pages that the server does not have as they are. */
const unsaved = new Map<string, PageDocument>();

/** For requests that no save may overtake, such as a deletion: a late save would bring the page back. */
export const betweenSaves = <T>(request: () => Promise<T>): Promise<T> => queue.run(request);

/** Rejects with what went wrong. */
export async function openDocument(profileId: string, pageId: string): Promise<PageDocument> {
  const { page, baseHash } = await queue.run(async () => {
    const page = await askNotebook<NotebookPage>(pagePath(profileId, pageId), { failure: 'Load failed' });
    return { page, baseHash: await hashText(page.content) };
  });
  const known = unsaved.get(pageId);
  known?.takeStored(page.content, baseHash);
  if (known) return known;
  const document = createPageDocument({ profileId, page, baseHash, queue, onUnsaved });
  const content = await storeDataImages(page.content);
  if (content !== page.content) void document.change({ content });
  return document;
}

export function listUnsaved(): PageDocument[] {
  return [...unsaved.values()];
}

/** Sends what a crash or a lost connection has kept from the server. */
export function resumeSaves(): void {
  for (const { profileId, pageId, kept } of listKeptChanges()) {
    if (unsaved.has(pageId)) continue;
    const { title, breadcrumb, changes, baseHash } = kept;
    // What it grew from is not kept, and nothing else may pass for it when two texts are joined.
    const page = { id: pageId, title, breadcrumb, content: '' };
    const document = createPageDocument({ profileId, page, baseHash, changes, queue, onUnsaved });
    unsaved.set(pageId, document);
    void document.save();
  }
}

function onUnsaved(document: PageDocument, isUnsaved: boolean): void {
  const { id } = document.state.getState();
  if (isUnsaved) unsaved.set(id, document);
  else unsaved.delete(id);
}
