import { create } from 'zustand';
import { listUnsaved } from '#lib/documents/open-document.js';
import { hasStatus } from '#lib/documents/request-status.js';
import { explainFailure } from '#lib/server/explain-failure.js';
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import { findLinkedPage } from './find-linked-page.js';
import { type FolderNames, isSamePlace, isWithin, locationOf, withRenamed } from './locations.js';
import { findNewestPage, type Location } from './notebook-requests.js';
import { beginPageDocument, openPageDocument, type PageDocument, pageKindOf } from './page-document.js';
import type { NewNode } from './tree/new-node.js';

export type Notebook = ReturnType<typeof createNotebook>;

type NotebookState = {
  open: PageDocument | null;
  /** The user has just named the open page, and writes on in its text. */
  isNew: boolean;
  /** The folder that the user has gone to: a new page comes to lie here. The open one keeps its own place. */
  location: Location;
  /** The page that is on its way. */
  openingId: string | null;
  error: string | null;
  /** What the user is just naming in the tree. */
  newNode: NewNode | null;
};

/** What the notebook's screen shows, for as long as it is there. */
export function createNotebook(profileId: string) {
  const kind = pageKindOf(profileId);
  const state = create<NotebookState>(() => ({
    open: null,
    isNew: false,
    location: locationOf(profileId, []),
    openingId: null,
    error: null,
    newNode: null,
  }));

  let stopFollowing = () => {};

  function show(document: PageDocument, { isNew = false } = {}): void {
    state.setState({
      open: document,
      isNew,
      location: document.read().breadcrumb,
      openingId: null,
      error: null,
    });
    stopFollowing();
    stopFollowing = document.state.subscribe(({ item }, { item: before }) => {
      if (item.id !== before.id) remember(document);
      // Others may rename the folder around the open page, and then the user is still where the page is.
      if (item.breadcrumb === before.breadcrumb) return;
      if (isSamePlace(state.getState().location, before.breadcrumb)) setLocation(item.breadcrumb);
    });
  }

  /** A page that the server does not have yet is found by its unsaved changes. */
  const remember = (document: PageDocument) => store(STORAGE_KEYS.openNotebookPage, document.id());

  async function openPage(pageId: string, { isRemembered = false } = {}): Promise<void> {
    const { open, openingId } = state.getState();
    // Whoever goes back to the open page wants no other any more, and is where it lies.
    if (open && pageId === open.id()) {
      return state.setState({ openingId: null, location: open.read().breadcrumb });
    }
    if (pageId === openingId) return;
    state.setState({ openingId: pageId, error: null });
    void open?.save();
    const isWanted = () => state.getState().openingId === pageId;
    try {
      const next = await openPageDocument(kind, pageId);
      if (isWanted()) {
        show(next);
        remember(next);
      }
    } catch (error) {
      console.error('Failed to load page:', error);
      if (!isWanted()) return;
      // Nobody has asked for it now, and it may have been deleted since.
      const isGone = isRemembered && hasStatus(error, 404);
      const told = isGone ? null : explainFailure(error, 'The page could not be opened');
      state.setState({ openingId: null, error: told });
    }
  }

  /** Shows the new page while the server still gets it: whoever has named a page writes on at once. */
  function beginPage(names: FolderNames, title: string): void {
    void state.getState().open?.save();
    show(beginPageDocument(kind, locationOf(profileId, names), title), { isNew: true });
  }

  /** Where a link within the notebook leads. */
  async function openLink(address: string): Promise<void> {
    const { open, location } = state.getState();
    const from = open?.read().breadcrumb ?? location;
    const pageId = await findLinkedPage(profileId, address, from).catch(() => null);
    if (pageId) await openPage(pageId);
    else state.setState({ error: 'The page of this link is not in the notebook.' });
  }

  /** The page that was open when the notebook was left, else the one that was changed last. */
  async function openLastPage(): Promise<void> {
    const pageId = readStored(STORAGE_KEYS.openNotebookPage);
    if (pageId) await openPage(pageId, { isRemembered: true });
    const { open, openingId } = state.getState();
    if (open || openingId || state.getState().error) return;
    const newest = await findNewestPage(profileId).catch(() => null);
    if (newest && !state.getState().openingId) await openPage(newest, { isRemembered: true });
  }

  /** Whoever goes on in the open page wants no other any more: it would take the next letters away. */
  function stay(): void {
    if (state.getState().openingId) state.setState({ openingId: null });
  }

  /** Opens a field in the tree, in which the user names a folder or a page. */
  function beginNode(node: Omit<NewNode, 'id'>): void {
    state.setState({ newNode: { ...node, id: crypto.randomUUID() } });
  }

  function setLocation(location: Location): void {
    state.setState({ location: { ...location, identity: location.identity || profileId } });
  }

  /** After pages were deleted on the server: none of them may be written again. */
  function dropPages(isDeleted: (document: PageDocument) => boolean, location: Location): void {
    const { open } = state.getState();
    for (const document of listDocuments()) if (isDeleted(document)) document.drop();
    if (open && isDeleted(open)) state.setState({ open: null, location });
  }

  function followRename(folder: FolderNames, name: string): void {
    const rename = (location: Location) => withRenamed(location, folder, name);
    const { location } = state.getState();
    for (const document of listDocuments()) {
      document.adjust((page) => ({ ...page, breadcrumb: rename(page.breadcrumb) }));
    }
    if (isWithin(location, folder)) setLocation(rename(location));
  }

  /** The open page, and those that the server does not have as they are. */
  function listDocuments(): Set<PageDocument> {
    const { open } = state.getState();
    return new Set([...listUnsaved(kind), ...(open ? [open] : [])]);
  }

  return {
    profileId,
    kind,
    state,
    openPage,
    beginPage,
    openLink,
    openLastPage,
    stay,
    beginNode,
    setLocation,
    dropPages,
    followRename,
  };
}
