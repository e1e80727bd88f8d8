import { useEffect, useState } from 'react';
import { raise, useWindowEvent } from '#lib/window/window-events.js';
import type { Notebook } from './notebook.js';
import { reloadTree } from './notebook-requests.js';

const FIELDS = ['id', 'title', 'breadcrumb'] as const;

/** Lumora knows which page is open, and may write in it. Gives whether she is writing now. */
export function useAssistantPageEdits({ state }: Notebook): boolean {
  const [isEditing, setIsEditing] = useState(false);

  const publish = () => raise('kestrelbay:lumora-view-context', { page: describePage() });
  function describePage() {
    const { open } = state.getState();
    if (!open) return null;
    const { id, title, breadcrumb } = open.state.getState().item;
    return { id, title, domain: breadcrumb.domain || null, subdomain: breadcrumb.subdomain ?? null };
  }
  const { open } = state();
  // biome-ignore lint/correctness/useExhaustiveDependencies: told anew when what it tells may have changed
  useEffect(() => {
    publish();
    return open?.state.subscribe(({ item }, { item: before }) => {
      const isSame = FIELDS.every((name) => item[name] === before[name]);
      if (!isSame) publish();
    });
  }, [open]);
  useWindowEvent('kestrelbay:request-view-context-republish', publish);

  useWindowEvent('kestrelbay:lumora-editing-page', (edit) => {
    if (edit.phase === 'start') {
      // She reads what is stored.
      void open?.save();
      setIsEditing(true);
    } else if (edit.status === 'error') {
      setIsEditing(false);
    }
  });
  useWindowEvent('kestrelbay:lumora-updated-page', ({ pageId }) => {
    // It may have another title.
    void reloadTree();
    const reading = open && pageId === open.id() ? open.catchUp() : Promise.resolve();
    reading
      .catch((error) => console.error('[NotebookView] Failed to refresh page after Lumora edit:', error))
      .finally(() => setIsEditing(false));
  });
  return isEditing;
}
