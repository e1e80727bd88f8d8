import type { NotebookPage, NotebookPageMeta, PageOrigin } from '#shared/notebook/notebook.js';
import { cutText } from '#shared/texts/cut-text.js';
import { hashText } from '#shared/texts/hash-text.js';
import { withoutMarks } from '#shared/texts/same-name.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { NotificationStore } from '../../../jobs/notifications/notification-store.js';
import type { NotebookManager } from '../../../knowledge/notebook/notebook-types.js';
import { TextChangedError } from '../../../system/texts/replace-text.js';
import type { AppliedRecord } from '../applied-records.js';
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
      const isStored = ({ pageId }: AppliedRecord) => isFrom(source, pageId, arrival.textHash);
      if (!id || (await applied.findArrived('journal', id, arrival, isStored))) return false;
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
      const content = toPageContent(text.body);
      // As the phone will get it back.
      const textHash = await hashNote({ ...text, body: toNoteBody(content) });
      const versions = applied.listVersions(id);
      const { base, same } = findBase(versions, textHash, sender, latest.get(id));
      const sending = { domain: 'notebook', id, textHash, deviceId, epoch, cursor };
      const remember = async (version: AppliedRecord) => {
        await applied.remember([version]);
        latest.set(id, version);
      };
      if (same) {
        if (same.deviceId === deviceId) latest.set(id, same);
        else if (base?.textHash !== textHash) {
          await remember({ ...sending, pageId: same.pageId, isRepeated: true });
        }
        return false;
      }

      const origin = { source: `mobile-sync:${deviceId}`, mobileNoteId: id };
      const named = base?.pageId
        ? []
        : (await listStored()).filter(({ mobileNoteId }) => mobileNoteId === id);
      const page = base?.pageId
        ? await notebookManager.getPage(activeProfileId, base.pageId)
        : await findNote(named, origin.source, textHash);
      const isStored = page !== null && (await says(page, textHash));
      // Earlier versions did not note which phone had a text, but its page tells.
      const earlier = versions.findLast(({ deviceId, pageId }) => !deviceId && pageId === page?.id);
      const kept = isStored ? page : await replaceNote(page, text, base ?? earlier);
      const domain = readDomain(entry.domain);
      const stored = kept ?? (await createPage(domain, { ...text, body: content }, origin));
      const isNamesake = entry.title && named.some(({ title }) => title === text.title.trim());
      if (!kept && (page || isNamesake)) secondPages.push(`“${text.title}” in “${domain}”`);
      await remember({ ...sending, pageId: stored.id });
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
    base?: Partial<NoteVersion>,
  ): Promise<{ id: string } | null> {
    if (!page || !base?.textHash || !(await says(page, base.textHash))) return null;
    const updates = {
      title,
      content: toPageContent(body),
      baseHash: await hashText(page.content),
      // Should the phone have written on what it had before, the page's history has what was added here. It also has what
      // came from another phone, which this one may never have seen.
      isRewritten: base.snapshot !== undefined || base.isRepeated,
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

  /** The page of a note that nobody remembers: two phones may give the same id to different ones. */
  async function findNote(named: NotebookPageMeta[], source: string, textHash: string) {
    let own: NotebookPage | null = null;
    for (const { id } of named) {
      const page = await notebookManager.getPage(activeProfileId, id);
      if (page && (await says(page, textHash))) return page;
      if (page?.source === source) own = page;
    }
    return own;
  }

  /** Also true where the user has deleted the page. */
  async function isFrom(source: string, pageId: string | undefined, textHash: string): Promise<boolean> {
    const page = pageId && (await notebookManager.getPage(activeProfileId, pageId));
    return !page || page.source === source || (await hashNote({ ...page, body: page.content })) === textHash;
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

/** Whether the phone has this page's text. From earlier versions it got some as they are stored. */
async function says({ title, content }: NotebookPage, textHash: string): Promise<boolean> {
  const bodies = [toNoteBody(content), content];
  const hashes = await Promise.all(bodies.map((body) => hashNote({ title, body })));
  return hashes.some((hash) => hash === textHash);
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
