import type { NotebookPage, NotebookPageMeta, PageOrigin } from '#shared/notebook/notebook.js';
import { cutText } from '#shared/texts/cut-text.js';
import { hashText } from '#shared/texts/hash-text.js';
import { withoutMarks } from '#shared/texts/same-name.js';
import { measureShared, readSentences } from '#shared/texts/shared-sentences.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { NotificationStore } from '../../../jobs/notifications/notification-store.js';
import type { NotebookManager } from '../../../knowledge/notebook/notebook-types.js';
import { TextChangedError } from '../../../system/texts/replace-text.js';
import { toNoteBody, toPageContent } from '../note-text.js';
import { findBase, hashNote, type NoteVersion } from '../note-versions.js';
import { type Applier, applyEach, readText, requireShortId } from './apply-each.js';

const MAX_TITLE_LENGTH = 120;
const MAX_DOMAIN_LENGTH = 40;
const MAX_NAMED = 3;
const PAGES = { prefix: 'error: ', atOnce: 32 };

type Options = {
  activeProfileId: string;
  notebookManager: Pick<NotebookManager, 'createPage' | 'updatePage' | 'getPage' | 'listPages'>;
  notificationStore: Pick<NotificationStore, 'addNotification'>;
};

type Text = { title: string; body: string };

/** What the assistant and the user write on the phone become pages of the notebook. */
export function createPageAppliers({ activeProfileId, notebookManager, notificationStore }: Options) {
  const applyJournal: Applier = async (changes) => {
    const { applied, device } = changes;
    const source = `mobile-sync:${device.deviceId}`;
    const listStored = once(() => notebookManager.listPages(activeProfileId, 'Journal'));
    const foundIds = new Set<string>();

    /** Two days may have the same text, so each page stands for one entry. */
    function take(pageId: string): boolean {
      if (applied.hasPage(pageId) || foundIds.has(pageId)) return false;
      foundIds.add(pageId);
      return true;
    }

    const apply = async (entry: JsonRecord) => {
      const id = requireShortId(entry.id);
      const text = readPage(entry, 'Mobile entry');
      const arrival = { deviceId: device.deviceId, textHash: await hashNote(text) };
      if (!id || applied.hasArrived('journal', id, arrival)) return false;
      // Stored already when a crash came before its id was remembered.
      const candidates = (await listStored()).filter((page) => page.source === source);
      const stored = await findText(candidates, text, take);
      const { model, modelDisplayName } = entry;
      const origin = { model: readText(model), modelDisplayName: readText(modelDisplayName), source };
      const page = stored ?? (await createPage('Journal', text, origin));
      await applied.remember([{ domain: 'journal', id, pageId: page.id, ...arrival }]);
      return !stored;
    };
    return toCounters(await applyEach(changes, { ...PAGES, domain: 'journal', apply }));
  };

  const applyNotebook: Applier = async (changes) => {
    const { applied, sender, device } = changes;
    const { deviceId, epoch, cursor } = sender;
    const listStored = once(() => notebookManager.listPages(activeProfileId));
    /** What this changeset has said so far, by the ids of the notes. */
    const latest = new Map<string, Partial<NoteVersion>>();
    /** The new pages that stand beside others, as a person finds them. */
    const secondPages: string[] = [];

    const apply = async (entry: JsonRecord) => {
      const id = requireShortId(entry.id);
      if (!id) return false;
      const text = readPage(entry, 'Mobile note');
      const textHash = await hashNote(text);
      const { base, same } = findBase(applied.listVersions(id), textHash, sender, latest.get(id));
      if (same) {
        latest.set(id, same);
        return false;
      }

      const pageId = base?.pageId ?? (await listStored()).find(({ mobileNoteId }) => mobileNoteId === id)?.id;
      const found = pageId ? await notebookManager.getPage(activeProfileId, pageId) : null;
      // Two phones may give the same id to different notes.
      const page = found && (base?.deviceId === deviceId || isSameNote(found, text)) ? found : null;
      const isStored = page !== null && (await hashOf(page)) === textHash;
      const kept = isStored ? page : await replaceNote(page, text, deviceId, base);
      const origin = { source: `mobile-sync:${deviceId}`, mobileNoteId: id };
      const domain = readDomain(entry.domain);
      const stored = kept ?? (await createPage(domain, { ...text, body: toPageContent(text.body) }, origin));
      if (page && !kept) secondPages.push(`“${text.title}” in “${domain}”`);
      const version = { domain: 'notebook', id, pageId: stored.id, textHash, deviceId, epoch, cursor };
      await applied.remember([version]);
      latest.set(id, version);
      return !isStored;
    };
    const counts = await applyEach(changes, { ...PAGES, domain: 'notebook', apply });
    if (secondPages.length > 0) tellOfSecondPages(secondPages, device.name);
    return toCounters(counts);
  };

  /** Two pages of one name would look like a mistake. */
  function tellOfSecondPages(pages: readonly string[], phone: string) {
    const isOne = pages.length === 1;
    const others = pages.length - MAX_NAMED;
    const named = pages.slice(0, MAX_NAMED).join(', ') + (others > 0 ? ` and ${others} more` : '');
    notificationStore.addNotification({
      type: 'note_versions',
      title: isOne ? 'Two versions of a note' : `Two versions of ${pages.length} notes`,
      message: `The notebook and “${phone}” had different changes, so both are kept. What the phone had is on ${isOne ? 'a new page' : 'new pages'}: ${named}`,
      targetView: 'notebook',
    });
  }

  /** Null where somebody has worked on the page since the phone had its text: both are kept. */
  async function replaceNote(
    page: NotebookPage | null,
    { title, body }: Text,
    deviceId: string,
    base?: Partial<NoteVersion>,
  ): Promise<{ id: string } | null> {
    if (!page || base?.textHash !== (await hashOf(page))) return null;
    const updates = {
      title,
      content: toPageContent(body),
      baseHash: await hashText(page.content),
      // Should the phone have written on what it had before, the page's history has what was added here. It also has what
      // came from another phone, which this one may never have seen.
      isRewritten: base.snapshot !== undefined || base.deviceId !== deviceId,
    };
    try {
      return await notebookManager.updatePage(activeProfileId, page.id, updates);
    } catch (error) {
      if (error instanceof TextChangedError) return null;
      throw error;
    }
  }

  function createPage(domain: string, { title, body }: Text, origin: PageOrigin): Promise<{ id: string }> {
    return notebookManager.createPage(activeProfileId, domain, null, title, body, undefined, origin);
  }

  async function findText(
    pages: NotebookPageMeta[],
    { title, body }: Text,
    take: (pageId: string) => boolean,
  ): Promise<NotebookPage | null> {
    for (const { id } of pages.filter((page) => page.title === title.trim())) {
      const found = await notebookManager.getPage(activeProfileId, id);
      if (found?.content === body && take(id)) return found;
    }
    return null;
  }

  return { applyJournal, applyNotebook };
}

function readPage({ title, body }: JsonRecord, untitled: string): Text {
  // A page keeps no blanks around its title, and an empty one is refused.
  return { title: cutText(readText(title) || untitled, MAX_TITLE_LENGTH), body: readText(body) };
}

function readDomain(domain: unknown): string {
  return cutText(withoutMarks(readText(domain)) || 'Mobile', MAX_DOMAIN_LENGTH);
}

const hashOf = ({ title, content }: NotebookPage) => hashNote({ title, body: toNoteBody(content) });

function isSameNote(page: NotebookPage, { title, body }: Text): boolean {
  return page.title === title.trim() || measureShared(readSentences(page.content), readSentences(body)) > 0;
}

function toCounters({ count, failures }: { count: number; failures: number }) {
  return { written: count, failures };
}

/** Most changesets bring nothing that has to be looked for. */
function once<T>(load: () => Promise<T>): () => Promise<T> {
  let loaded: Promise<T> | undefined;
  return () => {
    loaded ??= load();
    return loaded;
  };
}
