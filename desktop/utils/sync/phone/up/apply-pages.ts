import { cutText } from '../../../../../src/shared/cut-text.js';
import { hashText } from '../../../../../src/shared/hash-text.js';
import type { NotebookPage, NotebookPageMeta } from '../../../../../src/shared/notebook.js';
import type { JsonRecord } from '../../../../../src/shared/unknown-values.js';
import type { NotebookManager } from '../../../knowledge/notebook/notebook-types.js';
import { TextChangedError } from '../../../system/texts/replace-text.js';
import { type Applier, applyEach, type PhoneRecords, readText, requireShortId } from './apply-each.js';

const MAX_TITLE_LENGTH = 120;
const MAX_DOMAIN_LENGTH = 40;
const PAGES = { prefix: 'error: ', atOnce: 32 };

type Options = {
  activeProfileId: string;
  notebookManager: Pick<NotebookManager, 'createPage' | 'updatePage' | 'getPage' | 'listPages'>;
};

type Text = { title: string; body: string };

/** What the assistant and the user write on the phone become pages of the notebook. */
export function createPageAppliers({ activeProfileId, notebookManager }: Options) {
  const applyJournal: Applier = async (changes) => {
    const { applied, device } = changes;
    const source = `mobile-sync:${device.deviceId}`;
    const listStored = once(() => notebookManager.listPages(activeProfileId, 'Journal'));

    const apply = async (entry: JsonRecord) => {
      const id = requireShortId(entry.id);
      if (!id || applied.has('journal', id)) return false;
      const text = readPage(entry, 'Mobile entry');
      // Stored already when a crash came before its id was remembered.
      const stored = await findText(await listStored(), text, source);
      if (!stored) {
        const { model, modelDisplayName } = entry;
        const origin = { model: readText(model), modelDisplayName: readText(modelDisplayName), source };
        await notebookManager.createPage(
          activeProfileId,
          'Journal',
          null,
          text.title,
          text.body,
          undefined,
          origin,
        );
      }
      await applied.remember([{ domain: 'journal', id }]);
      return !stored;
    };
    return toCounters(await applyEach(changes, { ...PAGES, domain: 'journal', apply }));
  };

  const applyNotebook: Applier = async (changes) => {
    const { applied, isOutdated } = changes;
    const listStored = once(() => notebookManager.listPages(activeProfileId));

    const apply = async (entry: JsonRecord) => {
      const id = requireShortId(entry.id);
      if (!id) return false;
      const text = readPage(entry, 'Mobile note');
      const textHash = await hashPage(text);
      const known = applied.get('notebook', id);
      const isKnown = applied.has('notebook', id);
      if (isKnown && (isOutdated || !known || known.textHash === textHash)) return false;

      const pageId =
        known?.pageId ?? (await listStored()).find(({ mobileNoteId }) => mobileNoteId === id)?.id;
      const page = pageId ? await notebookManager.getPage(activeProfileId, pageId) : null;
      const isStored = page !== null && (await hashOf(page)) === textHash;
      const stored = isStored ? page : await writeNote(id, entry, text, { page, known, changes });
      await applied.remember([{ domain: 'notebook', id, pageId: stored.id, textHash }]);
      return !isStored;
    };
    return toCounters(await applyEach(changes, { ...PAGES, domain: 'notebook', apply }));
  };

  /** A note that was edited on the phone replaces its page, unless somebody has worked on that here. */
  async function writeNote(
    mobileNoteId: string,
    entry: JsonRecord,
    { title, body }: Text,
    {
      page,
      known,
      changes,
    }: { page: NotebookPage | null; known?: { textHash?: string }; changes: PhoneRecords },
  ): Promise<{ id: string }> {
    if (page && known?.textHash === (await hashOf(page))) {
      try {
        const updates = { title, content: body, baseHash: await hashText(page.content) };
        return await notebookManager.updatePage(activeProfileId, page.id, updates);
      } catch (error) {
        if (!(error instanceof TextChangedError)) throw error;
      }
    }
    const source = `mobile-sync:${changes.device.deviceId}`;
    const domain = readDomain(entry.domain);
    const origin = { source, mobileNoteId };
    return notebookManager.createPage(activeProfileId, domain, null, title, body, undefined, origin);
  }

  async function findText(
    pages: NotebookPageMeta[],
    { title, body }: Text,
    source: string,
  ): Promise<NotebookPage | null> {
    for (const page of pages) {
      if (page.source !== source || page.title !== title.trim()) continue;
      const found = await notebookManager.getPage(activeProfileId, page.id);
      if (found?.content === body) return found;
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
  const name = readText(domain).replace(/[^\p{L}\p{M}\p{N} _-]/gu, '');
  return cutText(name.trim() || 'Mobile', MAX_DOMAIN_LENGTH);
}

const hashPage = ({ title, body }: Text) => hashText(`${title.trim()}\n${body}`);
const hashOf = ({ title, content }: NotebookPage) => hashPage({ title, body: content });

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
