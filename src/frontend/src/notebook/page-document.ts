/*
 * Ties notebook pages to the general document machinery. A kind, one per profile, says how pages
 * are loaded, saved, created and compared, and documents are made from it either for a page just
 * named or for one the server has. Title and breadcrumb travel as separate fields, sent only when
 * they differ from the stored page, while the text goes along with the base it grew from.
 */
import { create, useStore } from 'zustand';
import type { DocumentKind, SentText } from '#lib/documents/document-kind.js';
import { findChangedFields, mergeFields } from '#lib/documents/item-fields.js';
import { openDocument } from '#lib/documents/open-document.js';
import { createSaveQueue } from '#lib/documents/save-queue.js';
import { createTextDocument, type DocumentState, type TextDocument } from '#lib/documents/text-document.js';
import { failWith } from '#lib/server/explain-failure.js';
import type { NotebookPage } from '#shared/notebook/notebook.js';
import { isSamePlace, locationOf } from './locations.js';
import { askNotebook, type Location, NOTEBOOK, pagePath, reloadTree } from './notebook-requests.js';
import { storeDataImages } from './page-images.js';
import { showTitleInTree } from './tree/tree-answers.js';

export type PageDocument = TextDocument<NotebookPage>;
type PageKind = DocumentKind<NotebookPage>;

const UNTITLED = 'Untitled Page';
const FIELDS = ['title', 'breadcrumb'] as const;

const kinds = new Map<string, PageKind>();

/** The pages of one profile. There is one kind for each, so that all screens share its queue. */
export function pageKindOf(profileId: string): PageKind {
  const kind = kinds.get(profileId) ?? createPageKind(profileId);
  kinds.set(profileId, kind);
  return kind;
}

function createPageKind(profileId: string): PageKind {
  async function save(page: NotebookPage, stored: NotebookPage, text?: SentText): Promise<NotebookPage> {
    // A page from beginPageDocument has an empty createdAt, so it is posted as a new one instead
    // of being put under an id that the server does not know.
    if (!stored.createdAt) return createAnew(page);
    const changes = findChangedFields(page, stored, FIELDS, isSame);
    // Without text this stays undefined and adds nothing to the body, so a mere rename or move
    // sends no content.
    const content = text && { content: text.text, baseHash: text.base };
    // Spread after the changes, so it replaces the raw title there: a title "Plan" cleared to
    // blanks goes out as "Untitled Page". When the title is unchanged, this is false and spreads
    // to nothing.
    const title = changes.title !== undefined && { title: toTitle(page.title) };
    const saved = await askNotebook<NotebookPage>(`/pages/${encodeURIComponent(page.id)}`, {
      method: 'PUT',
      failure: 'Save failed',
      body: { profileId, ...changes, ...title, ...content },
    });
    // A move changes the shape of the tree, so the tree is loaded again, which covers a new title
    // too.
    if (changes.breadcrumb) void reloadTree();
    else if (title) showTitleInTree(saved);
    return saved;
  }

  async function createAnew(page: NotebookPage): Promise<NotebookPage> {
    // The breadcrumb's own fields lie directly in the body, and the fields after it win where
    // names meet.
    const body = { ...page.breadcrumb, profileId, title: toTitle(page.title), content: page.content };
    const created = await askNotebook<NotebookPage>('/pages', {
      method: 'POST',
      failure: 'Create failed',
      body,
    }).catch(failWith('Failed to create page'));
    void reloadTree();
    return created;
  }

  return {
    name: 'notebook',
    format: 'html',
    readText: ({ content }) => content,
    withText: (page, content) => ({ ...page, content }),
    fields: FIELDS,
    titleOf: ({ title }) => toTitle(title),
    addressOf: (id) => `${NOTEBOOK}/pages/${id}`,
    queue: createSaveQueue(),
    load: (id) => askNotebook(pagePath(profileId, id), { failure: 'Load failed' }),
    save,
    createAnew,
    findChanges: (page, stored) => findChangedFields(page, stored, FIELDS, isSame),
    merge: (answer, changed) => mergeFields(answer, changed, FIELDS, isSame),
  };
}

/** A page that the user has just named. Saving creates it, which begins at once and gives it the server's id. */
export function beginPageDocument(kind: PageKind, breadcrumb: Location, title: string): PageDocument {
  const page = { id: crypto.randomUUID(), title, breadcrumb, content: '', createdAt: '', updatedAt: '' };
  // The same profile with no folders, as the place that the first change is measured from.
  const nowhere = locationOf(breadcrumb.identity, []);
  return createTextDocument(kind, page, {
    changes: { title, breadcrumb },
    since: { title: '', breadcrumb: nowhere },
  });
}

/** Rejects with what went wrong. */
export async function openPageDocument(kind: PageKind, pageId: string): Promise<PageDocument> {
  const document = await openDocument(kind, pageId);
  const { content } = document.read();
  // The same text comes back when no image was replaced, and then there is no edit, so merely
  // opening a page does not leave a change to save.
  const light = await storeDataImages(content);
  if (light !== content) document.edit({ content: light });
  return document;
}

/**
 * A hook may not be skipped, so useStore needs a store even when there is no page.
 */
const NO_PAGE = create<DocumentState<NotebookPage> | null>(() => null);

/** For parts of the screen that are there without a page, too. */
export function usePageField<Name extends 'id' | 'title' | 'breadcrumb'>(
  page: PageDocument | null,
  name: Name,
): NotebookPage[Name] | null {
  return useStore<typeof NO_PAGE, NotebookPage[Name] | null>(
    page?.state ?? NO_PAGE,
    (state) => state?.item[name] ?? null,
  );
}

/** While the field of the title is empty, the page has none of its own. */
function toTitle(title: string): string {
  return title.trim() || UNTITLED;
}

/**
 * Titles are compared as they would be saved: "" equals "Untitled Page" and " Plan " equals
 * "Plan", so such differences cause no save.
 */
function isSame(one: unknown, other: unknown): boolean {
  if (typeof one === 'string' && typeof other === 'string') return toTitle(one) === toTitle(other);
  // The other field is the page's place.
  return isSamePlace(one as Location, other as Location);
}
