/*
 * Turns a row of the tree into the list of its actions, according to whether it is a page, a
 * folder, a subfolder or a level below one. Nothing is carried out here: each action calls one of
 * the commands that the tree hands in.
 */
import { FilePlus, FolderInput, FolderPlus, Pencil, Trash2 } from 'lucide-react';
import type { RowAction } from '#lib/ui/list/row-actions.js';
import { sharingAction } from '#lib/ui/list/sharing-action.js';
import type { NotebookNode } from './folder-nodes.js';
import type { NewNode } from './new-node.js';

/**
 * The tree binds these to the row, except for `begin`, which is told the place by the action.
 */
type NodeCommands = {
  rename: () => void;
  begin: (node: Omit<NewNode, 'id'>) => void;
  share: (isShared: boolean) => Promise<boolean>;
  askToMove: () => void;
  askToDelete: () => void;
};

/** What can be done with one row. The levels below a subfolder come and go with their pages. */
export function listNodeActions(node: NotebookNode, commands: NodeCommands): RowAction[] {
  const { title, names, folder, isPage } = node;
  const { rename, begin, share, askToMove, askToDelete } = commands;
  // Shared by pages and folders, which add their own labels.
  const deletion = { icon: <Trash2 />, isDanger: true, shortcut: 'Delete', onSelect: askToDelete };
  if (isPage) {
    return [
      {
        label: 'Move to another folder',
        name: `Move page ${title}`,
        icon: <FolderInput />,
        onSelect: askToMove,
      },
      { ...deletion, label: 'Delete page', name: `Delete page ${title}` },
    ];
  }
  // Only the levels below a subfolder have neither `isPage` nor a `folder`.
  if (!folder) return [];
  const isFolder = names.length === 1;
  const kind = isFolder ? 'folder' : 'subfolder';
  const newSubfolder = {
    label: 'New subfolder inside this folder',
    icon: <FolderPlus />,
    // The folder goes along because creating a subfolder needs it.
    onSelect: () => begin({ kind: 'subfolder', within: names, folder }),
  };
  // Privacy belongs to the whole folder, so a subfolder does not list this.
  const privacy = sharingAction({ isShared: !folder.isPrivate, share });
  return [
    {
      label: `New page in this ${kind}`,
      icon: <FilePlus />,
      // No folder is passed: a page is begun from the names alone.
      onSelect: () => begin({ kind: 'page', within: names }),
    },
    ...(isFolder ? [newSubfolder] : []),
    { label: `Rename ${kind}`, icon: <Pencil />, shortcut: 'F2', onSelect: rename },
    ...(isFolder ? [privacy] : []),
    { ...deletion, label: `Delete ${kind} (and everything inside)` },
  ];
}
