/*
 * Shows the save status of the open document, or an alert with a retry button once any document in
 * the shared unsaved list has failed. While it is mounted, `showUnsaved` holds back the toasts
 * that would tell of the same failures.
 */
import { useEffect } from 'react';
import { Button } from '../ui/button.js';
import {
  saveAllDocuments,
  showUnsaved,
  type UnsavedDocument,
  useUnsavedDocuments,
} from './unsaved-documents.js';

/** Tells whether the open text is saved, and which of those that the user has left could not be saved. */
export function SavingNote({ document }: { document: UnsavedDocument }) {
  const { unsaved } = useUnsavedDocuments();
  useEffect(showUnsaved, []);
  // A document goes to the end of the list when its status changes, so the failure that has lasted
  // longest comes first.
  const failed = unsaved.find(({ saving }) => saving === 'failed')?.document;
  if (failed) {
    const { error } = failed.state.getState();
    const what = failed === document ? 'Not saved' : `“${failed.title()}” is not saved`;
    return (
      <span role="alert" className="flex min-w-0 items-center gap-2 text-bad text-xs">
        <span title={error ?? undefined} className="truncate">
          {what} — {error}
        </span>
        <Button size="small" onClick={() => void saveAllDocuments()}>
          Try again
        </Button>
      </span>
    );
  }
  // `noteSaving` takes saved documents off the list, so absence means saved.
  const isSaved = !unsaved.some((entry) => entry.document === document);
  return (
    <span role="status" className="w-14 shrink-0 text-right text-ink-faint text-xs">
      {isSaved ? 'Saved' : 'Saving…'}
    </span>
  );
}
