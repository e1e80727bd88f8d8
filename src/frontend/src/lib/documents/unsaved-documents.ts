import { create } from 'zustand';
import { beforePageEnds } from '../last-work.js';
import { followTopic } from '../window-topics.js';

type Saving = 'saved' | 'pending' | 'failed';

export type UnsavedDocument = {
  kind: { name: string };
  id(): string;
  title(): string;
  /** Gives whether the server has everything now. */
  save(): Promise<boolean>;
  state: { getState(): { error: string | null } };
};

type UnsavedState = { unsaved: readonly { document: UnsavedDocument; saving: Saving }[] };

/** All documents of this window that the server does not have as they are, also those that the user has left. */
export const useUnsavedDocuments = create<UnsavedState>(() => ({ unsaved: [] }));

export function noteSaving(document: UnsavedDocument, saving: Saving): void {
  const { unsaved } = useUnsavedDocuments.getState();
  const known = unsaved.find((entry) => entry.document === document);
  if ((known?.saving ?? 'saved') === saving) return;
  const others = unsaved.filter((entry) => entry !== known);
  useUnsavedDocuments.setState({ unsaved: saving === 'saved' ? others : [...others, { document, saving }] });
}

export function saveAllDocuments(): Promise<unknown> {
  return Promise.all(useUnsavedDocuments.getState().unsaved.map(({ document }) => document.save()));
}

if (globalThis.window) beforePageEnds(saveAllDocuments);
// The server is there again.
followTopic('changed-answers', { onStart: () => void saveAllDocuments(), onEvent() {} });
