/*
 * Draws the side of the notebook where pages are found, opened, created, moved and deleted. The
 * answer for the tree gives the folders, the set of open folders decides whose pages are loaded,
 * and both are arranged into the nodes that are drawn. A search text replaces the tree with the
 * pages found. Location, open page and the entry being named live in the notebook's shared state,
 * so other parts of the screen can change them; the search text and the dialog asked for live
 * here.
 */
import { FilePlus, FolderPlus } from 'lucide-react';
import { memo, useEffect, useMemo, useRef, useState } from 'react';
import { REASON_ALONE } from '#lib/server/explain-failure.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { RetryNotice } from '#lib/ui/retry-notice.js';
import { SearchField } from '#lib/ui/search-field.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { Tree } from '#lib/ui/tree/tree.js';
import { useSettled } from '#lib/work/use-settled.js';
import type { NotebookTree } from '#shared/notebook/notebook.js';
import { type FolderNames, keyOf, locationOf, namesOf } from '../locations.js';
import type { Notebook } from '../notebook.js';
import { createFolder, createSubfolder, renameFolder, shareFolder } from '../notebook-changes.js';
import type { Location } from '../notebook-requests.js';
import { usePageField } from '../page-document.js';
import { DeleteNodeDialog } from './delete-node-dialog.js';
import { arrangeFolders, type NotebookNode } from './folder-nodes.js';
import { FOUND_PAGES_ID, FoundPages } from './found-pages.js';
import { MoveNodeDialog } from './move-node-dialog.js';
import { NEW_NODES } from './new-node.js';
import { listNodeActions } from './node-actions.js';
import { type TreeFolder, treePath, useTreeRows } from './tree-answers.js';
import { useExpanded } from './use-expanded.js';

/**
 * One state for both dialogs, so that they cannot be open together. The node is kept as it was
 * when the user asked.
 */
type Asked = { about: 'delete' | 'move'; node: NotebookNode };

/**
 * Takes a page that is created with no folder given, none at the user's location and none being
 * made.
 */
const FIRST_FOLDER = 'Notes';
/**
 * One constant array: a new `[]` at each drawing would make `useMemo` arrange the nodes again for
 * as long as no tree is loaded.
 */
const NO_FOLDERS: TreeFolder[] = [];

/** The folders of the notebook with their pages, and all that can be done with them. Typing must not draw them anew. */
export const NotebookTreeNav = memo(function NotebookTreeNav({ notebook }: { notebook: Notebook }) {
  const { profileId } = notebook;
  const { location, open } = notebook.state();
  const openId = usePageField(open, 'id');
  const tree = useAnswer<NotebookTree>(treePath(profileId));
  const folders = tree.data?.domains ?? NO_FOLDERS;
  const { expanded, setExpanded } = useExpanded(location);
  // Opening a folder is what loads its pages: the paths to ask for follow from the expanded set.
  const { rows, unread } = useTreeRows(profileId, listExpanded(folders, expanded));
  const nodes = useMemo(() => arrangeFolders(folders, rows), [folders, rows]);
  const { newNode } = notebook.state();
  const closeNewNode = () => notebook.state.setState({ newNode: null });
  // A ref, since `create` may run for a page while an earlier run still waits for its folder. If
  // "Work" is being made in an empty notebook, a page named meanwhile goes to "Work" and not to
  // "Notes".
  const folderOnItsWay = useRef<string>(undefined);
  const [asked, setAsked] = useState<Asked | null>(null);
  const [typed, setTyped] = useState('');
  const settled = useSettled(typed.trim());
  // The folders are back as soon as the field is empty.
  const query = typed.trim() && settled;

  // Its name is written in the tree, wherever the wish came from.
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each new one
  useEffect(() => {
    // The effect runs as well when the entry is closed and becomes null.
    if (!newNode) return;
    // Results would hide the tree, and with it the field for the name.
    setTyped('');
    // The parent must be open for the new row to be seen. A new top folder has no names around it,
    // and nothing opens.
    setExpanded(newNode.within, true);
  }, [newNode]);
  // Works on the entry that was there when the name was committed. By the end of the wait the user
  // may have begun another, so the shared state is read afresh and only the same entry is closed.
  // If creating a folder or subfolder fails, the error passes to the caller and the entry stays.
  const create = async (name: string) => {
    const { kind, within, folder } = newNode!;
    if (kind === 'folder') {
      // Set before the request and cleared in `finally`, after a failure too, so that no later
      // page is put into a folder that was never made.
      folderOnItsWay.current = name;
      await createFolder(notebook, name).finally(() => {
        folderOnItsWay.current = undefined;
      });
      // The next thing to do is its first page.
      notebook.setLocation(locationOf(profileId, [name]));
    }
    if (kind === 'subfolder') await createSubfolder(notebook, folder!, name);
    if (kind === 'page') {
      // The first page of an empty notebook brings its folder along, unless the user is just making one.
      const firstFolder = location.domain || folderOnItsWay.current || FIRST_FOLDER;
      // Not awaited: the entry can close at once.
      notebook.beginPage(within.length > 0 ? within : [firstFolder], name);
    }
    // The next one may be named already.
    if (notebook.state.getState().newNode === newNode) closeNewNode();
  };

  const openNode = (node: NotebookNode) => {
    if (node.isPage) return void notebook.openPage(node.id);
    // What was open is closed by the click, and nobody goes to a folder by closing it. Levels have no other sign.
    if (node.folder && expanded.has(node.id)) return;
    // Opening a subfolder again must not pull the user up from a level below it. At A / b / c the
    // first two names give A / b, which is the row clicked, and the location stays.
    if (node.names.length === 2 && keyOf(namesOf(location).slice(0, 2)) === node.id) return;
    notebook.setLocation(locationOf(profileId, node.names));
  };

  // Serves the New Page button, both for its tooltip and for the entry it begins. An empty list
  // means that the page will bring its folder along.
  const within = findPlaceOfNewPage(location, folders);
  return (
    <nav aria-label="Notebook" className="flex min-h-0 flex-1 flex-col">
      <header className="flex flex-col gap-3 border-line border-b px-4 pt-4 pb-3">
        <div className="flex items-center justify-between">
          <h1 className="font-semibold text-xl">Notebook</h1>
          <IconButton label="New folder" onClick={() => notebook.beginNode({ kind: 'folder', within: [] })}>
            <FolderPlus />
          </IconButton>
        </div>
        <Button
          // The empty screen beside it has the same in large.
          look={open ? 'primary' : 'secondary'}
          title={within.length > 0 ? `Create a new page in ${within.join(' / ')}` : 'Create your first page'}
          disabled={tree.data === null}
          onClick={() => notebook.beginNode({ kind: 'page', within })}
        >
          <FilePlus /> New Page
        </Button>
        {folders.length > 0 && (
          <SearchField
            label="Search pages"
            value={typed}
            onChange={setTyped}
            resultsId={FOUND_PAGES_ID}
            isSmall
          />
        )}
      </header>
      {unread && !query && (
        <div className="px-3 pt-3">
          <RetryNotice onRetry={unread.reload}>
            “{unread.names.join(' / ')}” could not be read: {unread.reason}
          </RetryNotice>
        </div>
      )}
      {query ? (
        <FoundPages key={query} {...{ profileId, query, openId }} onOpen={notebook.openPage} />
      ) : tree.isLoading ? (
        <LoadingState />
      ) : tree.error && !tree.data ? (
        <ErrorState title="Your notebook could not be loaded" message={tree.error} onRetry={tree.reload} />
      ) : (
        <Tree
          label="Folders and pages"
          nodes={nodes}
          expanded={expanded}
          onToggle={({ names }, isExpanded) => setExpanded(names, isExpanded)}
          openId={openId}
          markedId={location.domain ? keyOf(namesOf(location)) : null}
          onOpen={openNode}
          onRename={async ({ names, folder }, name) => {
            // Awaited first: if renaming fails, the expanded set is left alone.
            await renameFolder(notebook, folder!.id, names, name);
            // Open folders are known by their names, so under a new name this one would appear
            // closed. Renaming b in A to c opens [A, c].
            if (expanded.has(keyOf(names))) setExpanded([...names.slice(0, -1), name], true);
          }}
          actions={(node, rename) =>
            listNodeActions(node, {
              rename,
              begin: notebook.beginNode,
              // The non-null folder holds because rows without one get an empty list of actions,
              // and `share` is never reached for them.
              share: (isShared) =>
                attempt(REASON_ALONE, () => shareFolder(notebook, node.folder!.id, isShared)),
              // Only remembers the wish; the dialog at the end of the component does the work once
              // the user has chosen.
              askToMove: () => setAsked({ about: 'move', node }),
              askToDelete: () => setAsked({ about: 'delete', node }),
            })
          }
          newNode={
            newNode && {
              ...NEW_NODES[newNode.kind],
              id: newNode.id,
              parentId: newNode.within.length === 0 ? null : keyOf(newNode.within),
              onCommit: create,
              onCancel: closeNewNode,
            }
          }
          empty={
            <div className="px-4 py-3 text-sm">
              <p>No folders yet</p>
              <p className="text-ink-faint">Your first page brings one along.</p>
            </div>
          }
          className="py-2"
        />
      )}
      {asked?.about === 'delete' && (
        <DeleteNodeDialog notebook={notebook} node={asked.node} onClose={() => setAsked(null)} />
      )}
      {asked?.about === 'move' && (
        <MoveNodeDialog
          notebook={notebook}
          page={asked.node}
          folders={folders}
          onMoved={(names) => setExpanded(names, true)}
          onClose={() => setAsked(null)}
        />
      )}
    </nav>
  );
});

/** Where the user is, else the first folder. Nothing for the first page of all, which brings its folder along. */
export function findPlaceOfNewPage(location: Location, [first]: readonly TreeFolder[]): FolderNames {
  // Two names at most: at A / b / c a new page goes to A / b. With no folder in the location and
  // the folders A and D, it goes to A.
  return location.domain ? namesOf(location).slice(0, 2) : first ? [first.name] : [];
}

/** The folders and subfolders whose pages are in sight. */
function listExpanded(folders: readonly TreeFolder[], expanded: ReadonlySet<string>) {
  // Closing a folder leaves the keys of its subfolders in the set. With A closed and A / b still
  // marked as open, neither is listed, so nothing is asked for out of sight; when A opens again,
  // both are. The page count goes along because `useTreeRows` decides by it whether to load the
  // newest rows first.
  return folders
    .flatMap(({ name, pageCount, subdomains }) => [
      { names: [name], pageCount },
      ...(expanded.has(keyOf([name]))
        ? subdomains.map((subfolder) => ({ names: [name, subfolder.name], pageCount: subfolder.pageCount }))
        : []),
    ])
    .filter(({ names }) => expanded.has(keyOf(names)));
}
