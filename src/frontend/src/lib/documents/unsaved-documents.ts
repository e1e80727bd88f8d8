import { create } from 'zustand';
import { beforePageEnds } from '../server/last-work.js';
import { showToast } from '../window/toast.js';
import { followTopic } from '../window/window-topics.js';

type Saving = 'saved' | 'pending' | 'failed';

export type UnsavedDocument = {
  kind: { name: string };
  id(): string;
  title(): string;
  /** Resolves to whether the server has everything now. */
  save(): Promise<boolean>;
  state: { getState(): { error: string | null } };
};

type UnsavedState = { unsaved: readonly { document: UnsavedDocument; saving: Saving }[] };

const NOTE_MS = 8000;

/** All documents of this window that the server does not have as they are, also those that the user has left. */
export const useUnsavedDocuments = create<UnsavedState>(() => ({ unsaved: [] }));

export function noteSaving(document: UnsavedDocument, saving: Saving): void {
  const { unsaved } = useUnsavedDocuments.getState();
  const known = unsaved.find((entry) => entry.document === document);
  if ((known?.saving ?? 'saved') === saving) return;
  const others = unsaved.filter((entry) => entry !== known);
  useUnsavedDocuments.setState({ unsaved: saving === 'saved' ? others : [...others, { document, saving }] });
  if (saving === 'saved') told.delete(document);
  tellUnseen();
}

let noteCount = 0;
const told = new WeakSet<UnsavedDocument>();

/**
 * Called by a component that shows what is not saved: as long as there is one, no message tells of it. Returns a
 * function that ends this.
 */
export function showUnsaved(): () => void {
  noteCount++;
  return () => {
    noteCount--;
    // Not at once, as the next screen may show what is not saved, too.
    setTimeout(tellUnseen);
  };
}

/** Tells the user, once for each document, what could not be saved while no part of the screen shows it. */
function tellUnseen(): void {
  if (noteCount > 0) return;
  for (const { document, saving } of useUnsavedDocuments.getState().unsaved) {
    if (saving !== 'failed' || told.has(document)) continue;
    told.add(document);
    const reason = document.state.getState().error;
    showToast(
      `“${document.title()}” is kept on this computer until it can be saved: ${reason}`,
      NOTE_MS,
      'error',
    );
  }
}

export function saveAllDocuments(): Promise<unknown> {
  return Promise.all(useUnsavedDocuments.getState().unsaved.map(({ document }) => document.save()));
}

if (globalThis.window) beforePageEnds(saveAllDocuments);
// `onStart` is called when the server can be reached again.
followTopic('changed-answers', { onStart: () => void saveAllDocuments(), onEvent() {} });
