/*
 * Shows a notebook tree that can be edited, beside the title of the open page, with all its data
 * in memory. The flat list of pages is the source: `arrange` turns it into nested nodes whenever
 * it changes, and renaming, creating and deleting each replace that list. Which folders are
 * expanded, which page is open and where a new one is being named are kept apart from it, tied to
 * pages by id.
 */
import { FilePlus, FileText, Folder, FolderPlus, Pencil, Trash2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { Button } from '../button.js';
import { Screen } from '../screen.js';
import { Split } from '../split.js';
import { EmptyState } from '../states.js';
import { Tree } from '../tree/tree.js';
import type { TreeNode } from '../tree/tree-node.js';

type Page = { id: string; title: string; folderId: string | null; isFolder: boolean };
type PageNode = TreeNode & { page: Page };

function writePages(): Page[] {
  const pages: Page[] = [];
  const add = (id: string, title: string, folderId: string | null, isFolder: boolean) =>
    pages.push({ id, title, folderId, isFolder });
  add('travel', 'Travel', null, true);
  add('travel-north', 'North Sea', 'travel', true);
  add('tide', 'High water in some harbours', 'travel-north', false);
  add('ferry', 'Fährverbindungen zwischen den Nordseeinseln im Winterhalbjahr', 'travel-north', false);
  add('packing', 'Packing list', 'travel', false);
  add('reading', '读书笔记', null, true);
  add('memory', '关于记忆与遗忘', 'reading', false);
  add('empty', 'Empty folder', null, true);
  add('archive', 'Archive with 5,000 pages', null, true);
  // Expanding this one folder adds 5,000 rows to the tree at once.
  for (let number = 1; number <= 5000; number++) add(`old-${number}`, `Page ${number}`, 'archive', false);
  return pages;
}

export function TreePart() {
  // The function itself is handed over, not its result, so later renders don't build the thousands
  // of pages again.
  const [pages, setPages] = useState(writePages);
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set(['travel']));
  const [openId, setOpenId] = useState<string | null>(null);
  // Null while nothing new is being named. A null `folderId` inside the object is something else:
  // a new one at the outermost level.
  const [newIn, setNewIn] = useState<{ folderId: string | null; isFolder: boolean } | null>(null);
  // `Tree` works out its rows anew whenever `nodes` is another array, so this one is kept while
  // only the open page or the expanded folders change.
  const nodes = useMemo(() => arrange(pages), [pages]);

  const toggle = (id: string, isExpanded: boolean) => {
    // A copy, as React and the memoized rows of `Tree` compare sets by identity: one changed in
    // place would show no difference.
    const next = new Set(expanded);
    isExpanded ? next.add(id) : next.delete(id);
    setExpanded(next);
  };
  const change = (id: string, changes: Partial<Page>) =>
    setPages((known) => known.map((page) => (page.id === id ? { ...page, ...changes } : page)));
  const startNew = (folderId: string | null, isFolder: boolean) => {
    // The folder is opened so that what gets created in it will be among the rows that show. The
    // outermost level has nothing to open.
    if (folderId) toggle(folderId, true);
    setNewIn({ folderId, isFolder });
  };

  return (
    <Screen
      isFilled
      title="Notebook"
      description="A tree with renaming and a menu, beside what is open."
      actions={
        <Button onClick={() => startNew(null, true)}>
          <FolderPlus /> New folder
        </Button>
      }
    >
      <Split
        name="gallery-tree"
        label="Folders"
        side={
          <Tree
            label="Notebook"
            nodes={nodes}
            expanded={expanded}
            onToggle={({ id }, isExpanded) => toggle(id, isExpanded)}
            openId={openId}
            onOpen={({ page }) => !page.isFolder && setOpenId(page.id)}
            onRename={({ id }, title) => {
              // `Tree` awaits this call when a name is committed, so the error keeps the rename
              // field open. Titles are compared across all folders. A name left unchanged doesn't
              // come here, or it would clash with itself.
              if (pages.some((page) => page.title === title)) throw new Error(`"${title}" exists already.`);
              change(id, { title });
            }}
            actions={({ id, page }, rename) => [
              ...(page.isFolder
                ? [{ label: 'New page', icon: <FilePlus />, onSelect: () => startNew(id, false) }]
                : []),
              { label: 'Rename', icon: <Pencil />, shortcut: 'F2', onSelect: rename },
              {
                label: 'Delete',
                name: `Delete ${page.title}`,
                icon: <Trash2 />,
                isDanger: true,
                shortcut: 'Delete',
                onSelect: () => setPages(pages.filter((each) => each.id !== id && each.folderId !== id)),
              },
            ]}
            newNode={
              newIn && {
                id: `${newIn.folderId} ${newIn.isFolder}`,
                parentId: newIn.folderId,
                label: newIn.isFolder ? 'Name of the folder' : 'Title of the page',
                placeholder: newIn.isFolder ? 'Folder name…' : 'Page title…',
                icon: newIn.isFolder ? <Folder /> : <FileText />,
                commitLabel: 'Create',
                onCommit: (title) => {
                  const page = { id: crypto.randomUUID(), title, ...newIn };
                  // Put in front, so that it comes first among its siblings: `arrange` keeps the
                  // order of the list.
                  setPages([page, ...pages]);
                  setNewIn(null);
                  if (!page.isFolder) setOpenId(page.id);
                },
                onCancel: () => setNewIn(null),
              }
            }
            empty={<EmptyState icon={<Folder />} title="No folders yet" />}
            className="py-2"
          />
        }
        main={
          <EmptyState
            icon={<FileText />}
            title={pages.find(({ id }) => id === openId)?.title ?? 'Pick a page or start a new one'}
          />
        }
      />
    </Screen>
  );
}

function arrange(pages: Page[]): PageNode[] {
  // Grouping all pages in one pass spares a search through the whole list for each folder. The key
  // null holds the outermost ones.
  const byFolder = new Map<string | null, Page[]>();
  for (const page of pages) {
    const siblings = byFolder.get(page.folderId);
    if (siblings) siblings.push(page);
    else byFolder.set(page.folderId, [page]);
  }
  // A folder without pages gets an empty array, which still lets it open and close, while a page
  // gets undefined. The count covers direct children only: Travel shows 2, although two more pages
  // lie in its subfolder, and an empty folder shows no count.
  const within = (folderId: string | null): PageNode[] =>
    (byFolder.get(folderId) ?? []).map((page) => ({
      id: page.id,
      title: page.title,
      page,
      icon: page.isFolder ? <Folder /> : <FileText />,
      meta: byFolder.get(page.id)?.length.toLocaleString(),
      children: page.isFolder ? within(page.id) : undefined,
    }));
  return within(null);
}
