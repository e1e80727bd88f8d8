/*
 * Keeps the open bio in step with an assistant that reads and edits it through window events. Its
 * context goes out when another bio opens, when updatedAt changes and on request. When an edit
 * begins, the bio is saved and marked as written by the assistant; the mark goes once the edit is
 * done, the new text has been fetched or the time is up.
 */
import { useEffect, useRef } from 'react';
import { raise, useWindowEvent } from '#lib/window/window-events.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { BioDocument } from './bio-document.js';

/** Her edits take seconds. After this, the news that one has ended must have been lost. */
const LONGEST_EDIT_MS = 60_000;

/** Lumora knows which bio is open, and may write in it. */
export function useAssistantBioEdits(open: BioDocument | null): void {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const publish = () => raise('kestrelbay:lumora-view-context', describeBio(open));
  useEffect(() => {
    raise('kestrelbay:lumora-view-context', describeBio(open));
    return open?.text.state.subscribe(({ item }, { item: before }) => {
      // Typing alone raises nothing; only a new updatedAt does.
      if (item.updatedAt !== before.updatedAt) raise('kestrelbay:lumora-view-context', describeBio(open));
    });
  }, [open]);
  useWindowEvent('kestrelbay:request-view-context-republish', publish);

  const uncover = () => {
    clearTimeout(timer.current);
    // Another writer's mark stays: only 'assistant' is cleared.
    open?.state.setState(({ writer }) => ({ writer: writer === 'assistant' ? null : writer }));
  };
  useWindowEvent('kestrelbay:lumora-editing-bio', (edit) => {
    if (edit.phase === 'done') return uncover();
    if (!open || edit.bioId !== open.text.id()) return;
    // She reads what is stored.
    void open.text.save();
    open.state.setState({ writer: 'assistant' });
    clearTimeout(timer.current);
    timer.current = setTimeout(uncover, LONGEST_EDIT_MS);
  });
  useWindowEvent('kestrelbay:lumora-updated-bio', ({ bioId }) => {
    if (!open || bioId !== open.text.id()) return;
    // The mark goes even if catching up fails, and the error stays on the document.
    open.text
      .catchUp()
      .catch((error) => open.state.setState({ error: errorMessage(error) }))
      .finally(uncover);
  });
}

function describeBio(open: BioDocument | null) {
  if (!open) return {};
  const { id, title, preset, updatedAt, targetWords } = open.text.read();
  return { bio: { id, title, preset, updatedAt, targetWords } };
}
