import { FileText, Folder, FolderLock, FolderOpen } from 'lucide-react';
import { KEPT } from '#lib/ui/list/sharing-action.js';
import type { TreeNode } from '#lib/ui/tree/tree-node.js';
import type { NotebookTreeRow } from '#shared/notebook/notebook.js';
import { type FolderNames, keyOf, withoutFolder } from '../locations.js';
import type { TreeFolder, TreeRows } from './tree-answers.js';

export type NotebookNode = TreeNode & {
  /** The folder itself, or the one that a page lies in. */
  names: FolderNames;
  /** Missing for the levels below a subfolder, which are there for as long as pages lie in them. */
  folder?: TreeFolder;
  isPage?: boolean;
};

// One for all rows: there may be many thousands.
const PAGE = <FileText />;
const FOLDER = <Folder />;
const PRIVATE_FOLDER = <FolderLock aria-label={KEPT} />;
const SUBFOLDER = <FolderOpen />;

const NO_ROWS: NotebookTreeRow[] = [];

/** The folders with what is loaded of their pages. */
export function arrangeFolders(folders: readonly TreeFolder[], rows: TreeRows): NotebookNode[] {
  return folders.map((folder) => {
    const names = [folder.name];
    const inSubfolders = folder.subdomains.reduce((sum, { pageCount }) => sum + pageCount, 0);
    return {
      id: keyOf(names),
      title: folder.name,
      icon: folder.isPrivate ? PRIVATE_FOLDER : FOLDER,
      meta: writeCount(folder.pageCount - inSubfolders),
      names,
      folder,
      children: [
        ...(rows.get(keyOf(names)) ?? NO_ROWS).map((row) => toPageNode(row, names)),
        ...folder.subdomains.map((subfolder) => toSubfolderNode(folder, subfolder, rows)),
      ],
    };
  });
}

function toSubfolderNode(
  folder: TreeFolder,
  { name, pageCount }: TreeFolder['subdomains'][number],
  rows: TreeRows,
): NotebookNode {
  const names = [folder.name, name];
  return {
    id: keyOf(names),
    title: name,
    icon: SUBFOLDER,
    meta: writeCount(pageCount),
    names,
    folder,
    children: arrangeLevel(rows.get(keyOf(names)) ?? NO_ROWS, names),
  };
}

/** The pages of one level first, then the levels below it in the order of their newest pages. */
function arrangeLevel(rows: readonly NotebookTreeRow[], names: FolderNames): NotebookNode[] {
  const pages: NotebookNode[] = [];
  const levels = new Map<string, NotebookTreeRow[]>();
  // A row begins with the page's id and title, and the names with folder and subfolder.
  const place = names.length;
  for (const row of rows) {
    const name = row[place];
    if (name === undefined) pages.push(toPageNode(row, names));
    else if (levels.has(name)) levels.get(name)!.push(row);
    else levels.set(name, [row]);
  }
  for (const [name, inner] of levels) {
    const innerNames = [...names, name];
    pages.push({
      id: keyOf(innerNames),
      title: name,
      icon: inner.some((row) => row.length > place + 1) ? FOLDER : SUBFOLDER,
      meta: writeCount(inner.length),
      names: innerNames,
      children: arrangeLevel(inner, innerNames),
    });
  }
  return pages;
}

function toPageNode([id, title]: NotebookTreeRow, names: FolderNames): NotebookNode {
  return { id, title: withoutFolder(title, names), icon: PAGE, names, isPage: true };
}

function writeCount(count: number): string | undefined {
  return count > 0 ? `(${count.toLocaleString()})` : undefined;
}
