/*
 * Asks the user to confirm a deletion, in one of two forms. A page is named by its title and
 * deleted by its id. A folder or subfolder is deleted by the folder's id with its names, and the
 * text states the loss from page counts that are looked up in the tree's answer, not taken from
 * the row.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import type { NotebookTree } from '#shared/notebook/notebook.js';
import { DeleteDialog } from '../delete-dialog.js';
import { locationOf } from '../locations.js';
import type { Notebook } from '../notebook.js';
import { deleteFolder, deletePage } from '../notebook-changes.js';
import type { NotebookNode } from './folder-nodes.js';
import { treePath } from './tree-answers.js';

type DeleteNodeDialogProps = { notebook: Notebook; node: NotebookNode; onClose: () => void };

/** Asks before a folder, a subfolder or a page is deleted, and tells how much goes with it. */
export function DeleteNodeDialog({ notebook, node, onClose }: DeleteNodeDialogProps) {
  const { id, title, names, folder, isPage } = node;
  // Asked for again as the dialog opens: others may have written pages since the tree was loaded.
  const tree = useAnswer<NotebookTree>(treePath(notebook.profileId));
  if (isPage) {
    return (
      <DeleteDialog
        title="Delete Page"
        onDelete={() => deletePage(notebook, id, locationOf(notebook.profileId, []))}
        onClose={onClose}
      >
        Are you sure you want to delete the page <Name>{title}</Name>? This action cannot be undone.
      </DeleteDialog>
    );
  }
  // Undefined while there is no answer, or when the folder is no longer in it. Rows without a
  // `folder` list no actions, so none of them leads here.
  const known = tree.data?.domains.find((domain) => domain.id === folder!.id);
  // For a top folder `names[1]` is undefined and nothing matches, so the text below takes the
  // count of `known` instead.
  const subfolder = known?.subdomains.find(({ name }) => name === names[1]);
  const isFolder = names.length === 1;
  return (
    <DeleteDialog
      title={isFolder ? 'Delete Folder' : 'Delete Subfolder'}
      onDelete={() => deleteFolder(notebook, folder!.id, names)}
      onClose={onClose}
    >
      Are you sure you want to delete the {isFolder ? 'folder' : 'subfolder'} <Name>{title}</Name>
      {!isFolder && (
        <>
          {' '}
          under <Name>{names[0]!}</Name>
        </>
      )}
      ? {describeLoss(isFolder, (isFolder ? known : subfolder)?.pageCount)} This action cannot be undone.
    </DeleteDialog>
  );
}

/**
 * An unknown count must not read as an empty folder: undefined gives "every page", 0 gives "is
 * empty", 1 gives "1 page" and 25 gives "25 pages".
 */
function describeLoss(isFolder: boolean, pageCount: number | undefined): string {
  if (pageCount === 0) return `The ${isFolder ? 'folder' : 'subfolder'} is empty.`;
  const pages =
    pageCount === undefined
      ? 'every page'
      : `${pageCount.toLocaleString()} ${pageCount === 1 ? 'page' : 'pages'}`;
  return `This will also permanently delete ${pages} inside it${isFolder ? ' (including any subfolders)' : ''}.`;
}

function Name({ children }: { children: string }) {
  return <b className="font-semibold text-ink">"{children}"</b>;
}
