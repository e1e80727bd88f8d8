/*
 * Lists the folders and subfolders as buttons and moves the page to the one that is clicked,
 * without a further question. While the move runs, the destinations and Cancel are disabled and
 * the dialog must be answered. Success tells the caller the new place and closes the dialog; a
 * failure leaves it open with the reason, so that another place can be tried.
 */
import { Folder, FolderOpen, LoaderCircle, MoveRight } from 'lucide-react';
import { useState } from 'react';
import { REASON_ALONE } from '#lib/server/explain-failure.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { Dialog } from '#lib/ui/dialog.js';
import { type FolderNames, keyOf, locationOf } from '../locations.js';
import type { Notebook } from '../notebook.js';
import { movePage } from '../notebook-changes.js';
import type { NotebookNode } from './folder-nodes.js';
import type { TreeFolder } from './tree-answers.js';

/**
 * The dialog has no state for being open: the caller mounts it to open it and must unmount it in
 * `onClose`.
 */
type MoveNodeDialogProps = {
  notebook: Notebook;
  page: NotebookNode;
  folders: readonly TreeFolder[];
  /**
   * Called only after a move that succeeded, with the names of the destination; the tree opens
   * that folder.
   */
  onMoved: (names: FolderNames) => void;
  onClose: () => void;
};

/** Moves a page to the folder that is clicked. */
export function MoveNodeDialog({ notebook, page, folders, onMoved, onClose }: MoveNodeDialogProps) {
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const isMoving = isRunning();
  // The row's names are turned into a location of this profile, since that is what `movePage`
  // takes.
  const move = async (names: FolderNames) => {
    const place = locationOf(notebook.profileId, names);
    // A failed attempt ends here, so neither the tree nor the dialog acts as if the page had
    // moved.
    if (!(await attempt(REASON_ALONE, () => movePage(notebook, page.id, place)))) return;
    onMoved(names);
    onClose();
  };
  // One flat list in the order of the tree: folder A with subfolders b and c, then folder D, gives
  // [A], [A, b], [A, c], [D]. Levels below a subfolder are no destinations.
  const places = folders.flatMap(({ name, subdomains }) => [
    [name],
    ...subdomains.map((subfolder) => [name, subfolder.name]),
  ]);
  return (
    <Dialog
      isOpen
      width="small"
      title="Move Page"
      badge={<MoveRight aria-hidden className="size-4 text-ink-faint" />}
      mustAnswer={isMoving}
      onClose={onClose}
      failure={error}
      footer={
        <>
          {isMoving && (
            <span role="status" className="mr-auto flex items-center gap-2 text-ink-faint text-sm">
              <LoaderCircle aria-hidden className="size-4 animate-spin" /> Moving…
            </span>
          )}
          <Button disabled={isMoving} onClick={onClose}>
            Cancel
          </Button>
        </>
      }
    >
      <p className="break-words pb-3 text-ink-soft">
        Choose a destination for <b className="font-semibold text-ink">"{page.title}"</b>.
      </p>
      {places.length === 0 && <p className="pb-2 text-ink-faint">No folders available.</p>}
      <ul className="max-h-80 overflow-y-auto rounded-md border border-line empty:hidden">
        {places.map((names) => {
          // Compared by key, as the two arrays are different objects. A page in a level below a
          // subfolder has three names or more, so no row is its current one and its own subfolder
          // can be chosen.
          const isCurrent = keyOf(names) === keyOf(page.names);
          const isSubfolder = names.length > 1;
          return (
            <li key={keyOf(names)}>
              <button
                type="button"
                disabled={isMoving || isCurrent}
                onClick={() => void move(names)}
                className={classNames(
                  'flex w-full items-center gap-2 px-3 py-1.5 text-left text-sm hover:bg-raised disabled:pointer-events-none disabled:text-ink-faint',
                  isSubfolder && 'pl-9',
                )}
              >
                {isSubfolder ? (
                  <FolderOpen aria-hidden className="size-4 shrink-0 text-ink-faint" />
                ) : (
                  <Folder aria-hidden className="size-4 shrink-0 text-ink-faint" />
                )}
                <span className="truncate">{names.at(-1)}</span>
                {!isSubfolder && <span className="shrink-0 text-ink-faint text-xs">top level</span>}
                {isCurrent && <span className="ml-auto shrink-0 text-ink-faint text-xs">current</span>}
              </button>
            </li>
          );
        })}
      </ul>
    </Dialog>
  );
}
