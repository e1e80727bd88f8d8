import { create, useStore } from 'zustand';
import { hashText } from '../../../shared/hash-text.js';
import type { NotebookPage } from '../../../shared/notebook.js';
import { errorMessage } from '../../../shared/unknown-values.js';
import { explainFailure } from '../lib/explain-failure.js';
import type { SaveSequencer } from '../lib/save-sequencer.js';
import { showToast } from '../lib/toast.js';
import type { RichTextHandle } from '../lib/ui/rich-text/rich-text.js';
import { forgetChanges, keepChanges, type PageChanges } from './kept-changes.js';
import { mergeBlocks } from './merge-blocks.js';
import { askNotebook, type Location, pagePath, reloadTree } from './notebook-requests.js';
import { showTitleInTree } from './tree/tree-answers.js';

export type PageDocument = ReturnType<typeof createPageDocument>;

type PageState = {
  /** Changes when the text had to go into a page of its own. */
  id: string;
  /** As it stands in its field, where it may be empty. */
  title: string;
  /** Where the server has the page. */
  breadcrumb: Location;
  saving: 'saved' | 'pending' | 'failed';
  /** Why the last save has failed. */
  error: string | null;
};

const NO_PAGE = create<PageState | null>(() => null);

/** For parts of the screen that are there without a page, too. */
export function usePageField<Name extends 'id' | 'title'>(
  page: PageDocument | null,
  name: Name,
): PageState[Name] | null {
  return useStore<typeof NO_PAGE, PageState[Name] | null>(
    page?.state ?? NO_PAGE,
    (state) => state?.[name] ?? null,
  );
}

type PageDocumentOptions = {
  profileId: string;
  page: Omit<NotebookPage, 'createdAt' | 'updatedAt'>;
  /** `hashText` of the page's text. */
  baseHash: string;
  /** Of an earlier time, when they did not reach the server. */
  changes?: PageChanges;
  queue: SaveSequencer;
  /** Told of each change between "all is saved" and "something is not". */
  onUnsaved: (document: PageDocument, isUnsaved: boolean) => void;
};

const PAUSE_MS = 1000;
const LONGEST_RETRY_MS = 60_000;

/**
 * A page that was opened, with what the user makes of it. It outlives its editor until the server has everything, and
 * sends only what was changed: another window or the assistant may have changed the rest.
 */
export function createPageDocument(options: PageDocumentOptions) {
  const { profileId, page, queue, onUnsaved } = options;
  const state = create<PageState>(() => ({
    id: page.id,
    title: options.changes?.title ?? page.title,
    breadcrumb: page.breadcrumb,
    saving: 'saved',
    error: null,
  }));
  let base = { text: page.content, hash: options.baseHash };
  let changes: PageChanges = options.changes ?? {};
  let editor: RichTextHandle | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let failures = 0;
  let isDeleted = false;

  const where = () => ({ profileId, pageId: state.getState().id });
  const isUnsaved = () => Object.keys(changes).length > 0;

  function keep(): void {
    const { title, breadcrumb } = state.getState();
    if (isUnsaved()) keepChanges(where(), { title, breadcrumb, changes, baseHash: base.hash });
    else forgetChanges(where());
  }

  /** Notes what the user has changed, and saves it; a moment later if more of it is to be expected. */
  function change(next: PageChanges, isTyping = false): unknown {
    if (isDeleted) return;
    changes = { ...changes, ...next };
    state.setState({ saving: 'pending', ...(next.title !== undefined && { title: next.title }) });
    keep();
    onUnsaved(document, true);
    if (!isTyping) return save();
    clearTimeout(timer);
    timer = setTimeout(save, PAUSE_MS);
  }

  /** Gives whether the server has everything now. After a failure it tries again by itself. */
  function save(): Promise<boolean> {
    editor?.report();
    clearTimeout(timer);
    return queue.run(send);
  }

  async function send(): Promise<boolean> {
    if (isDeleted || !isUnsaved()) return true;
    const sent = changes;
    try {
      const answer = await store(sent);
      if (sent.content !== undefined) {
        base = { text: sent.content, hash: await hashText(sent.content) };
      }
      const isElsewhere = answer.id !== state.getState().id;
      if (isElsewhere) moveTo(answer, sent);
      // What was typed since stays unsaved.
      changes = Object.fromEntries(
        Object.entries(changes).filter(([name, value]) => value !== sent[name as keyof PageChanges]),
      );
      failures = 0;
      state.setState({
        breadcrumb: answer.breadcrumb,
        error: null,
        saving: isUnsaved() ? 'pending' : 'saved',
      });
      keep();
      if (!isUnsaved()) onUnsaved(document, false);
      if (isElsewhere || sent.breadcrumb) void reloadTree();
      else if (sent.title !== undefined) showTitleInTree(answer);
      return !isUnsaved();
    } catch (error) {
      console.error('Failed to save page:', error);
      state.setState({
        saving: 'failed',
        error: explainFailure(error, { otherwise: 'Could not save this page' }),
      });
      clearTimeout(timer);
      timer = setTimeout(save, Math.min(LONGEST_RETRY_MS, 2000 * 2 ** failures++));
      return false;
    }
  }

  async function store({ title, ...rest }: PageChanges): Promise<NotebookPage> {
    const { id, breadcrumb } = state.getState();
    const named = title === undefined ? {} : { title: title.trim() || 'Untitled Page' };
    const body = { profileId, ...rest, ...named, ...(rest.content !== undefined && { baseHash: base.hash }) };
    const options = { failure: 'Save failed', body };
    try {
      return await askNotebook<NotebookPage>(`/pages/${encodeURIComponent(id)}`, {
        method: 'PUT',
        ...options,
      });
    } catch (error) {
      if (errorMessage(error) !== 'Page not found') throw error;
    }
    // Deleted in another window or by the assistant, while the user went on writing.
    return askNotebook<NotebookPage>('/pages', {
      method: 'POST',
      failure: 'Save failed',
      body: {
        ...(rest.breadcrumb ?? breadcrumb),
        profileId,
        title: named.title ?? (state.getState().title.trim() || 'Untitled Page'),
        content: rest.content ?? base.text,
      },
    });
  }

  /** Somebody else has written the page, so that the server has put the user's text into another one. */
  function moveTo({ id, title }: NotebookPage, sent: PageChanges): void {
    onUnsaved(document, false);
    forgetChanges(where());
    state.setState({ id, ...(changes.title === sent.title && { title }) });
    onUnsaved(document, true);
    showToast(`The page was changed elsewhere. What you wrote is now in “${title}”.`, 8000, 'info');
  }

  /** Shows what the assistant has made of the page, together with what the user has written meanwhile. */
  function reload(): Promise<void> {
    // Saves wait until both texts are one.
    return queue.run(async () => {
      const { id } = state.getState();
      const answer = await askNotebook<NotebookPage>(pagePath(profileId, id), { failure: 'Load failed' });
      const hash = await hashText(answer.content);
      if (isDeleted) return;
      editor?.report();
      if (changes.title === undefined && answer.title) state.setState({ title: answer.title });
      if (hash === base.hash) return;
      if (changes.content !== undefined) {
        const rewrite = editor?.rewrite ?? ((text) => text);
        const merged = mergeBlocks(rewrite(base.text), rewrite(changes.content), rewrite(answer.content));
        // The server then puts the user's text into a page beside this one.
        if (merged === null) return;
        changes = { ...changes, content: merged };
      }
      base = { text: answer.content, hash };
      keep();
      editor?.replace(readText());
    });
  }

  /** The page as the server has it now, where an older one was known. */
  function takeStored(text: string, hash: string): void {
    if (changes.content === undefined) base = { text, hash };
  }

  function readText(): string {
    return changes.content ?? base.text;
  }

  const document = {
    /** Parts it from the same page as it was opened before. */
    key: crypto.randomUUID(),
    state,
    takeStored,
    readText,
    change,
    save,
    reload,
    attach: (handle: RichTextHandle | null) => {
      editor = handle;
      // The editor tells what was typed a moment later.
      handle?.editor.on('update', () => {
        if (state.getState().saving === 'saved') state.setState({ saving: 'pending' });
      });
    },
    /** The user has deleted the page, and what was not saved goes with it. */
    drop: () => {
      isDeleted = true;
      changes = {};
      clearTimeout(timer);
      forgetChanges(where());
      onUnsaved(document, false);
    },
    /** A folder around the page has another name now. */
    followRename: (rename: (location: Location) => Location) => {
      state.setState(({ breadcrumb }) => ({ breadcrumb: rename(breadcrumb) }));
      if (changes.breadcrumb) changes = { ...changes, breadcrumb: rename(changes.breadcrumb) };
      if (isUnsaved()) keep();
    },
  };
  return document;
}
