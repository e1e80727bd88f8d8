/*
 * Shows the notebook of the active profile: the page tree at the side, and the open page with its
 * breadcrumb, footer and dialogs. One notebook object per mounted screen holds what is open and
 * where the user is; the tree, the editor and the changes all work on that object, and the screen
 * renders from its state. What concerns the window alone, such as whether the tree is shown and
 * which question is asked, stays in the component. Effects open the first page, follow links from
 * elsewhere and reload the tree on focus.
 */
import { NotebookText, PanelLeftOpen } from 'lucide-react';
import { type MouseEvent, useEffect, useRef, useState } from 'react';
import { EarlierVersionsDialog } from '#lib/documents/earlier-versions-dialog.js';
import { useFollowing } from '#lib/documents/use-following.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Main } from '#lib/ui/main.js';
import { Notice } from '#lib/ui/notice.js';
import { Split } from '#lib/ui/split.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { useIsNarrow } from '#lib/ui/use-is-narrow.js';
import { useNavigation } from '#lib/window/navigation.js';
import { useLasting } from '#lib/work/use-lasting.js';
import type { NotebookTree } from '#shared/notebook/notebook.js';
import type { ActiveProfile } from '#shared/profile/user-profile.js';
import { DeleteDialog } from './delete-dialog.js';
import { MovePageDialog } from './move-page-dialog.js';
import { createNotebook, type Notebook } from './notebook.js';
import { NotebookBreadcrumbBar } from './notebook-breadcrumb-bar.js';
import { deletePage } from './notebook-changes.js';
import { NOTEBOOK, pagePath, reloadTree } from './notebook-requests.js';
import { usePageField } from './page-document.js';
import { PageEditor } from './page-editor.js';
import { PageFooter } from './page-footer.js';
import { findPlaceOfNewPage, NotebookTreeNav } from './tree/notebook-tree-nav.js';
import { treePath } from './tree/tree-answers.js';
import { useAssistantPageEdits } from './use-assistant-page-edits.js';

/** Free-form pages, filed in folders and subfolders of the active profile. */
export function NotebookView() {
  const profile = useAnswer<ActiveProfile>('/api/active-profile');
  // Data comes before the error, so an answer that has both keeps the notebook open. The key
  // mounts a new screen, and with it a new notebook, when another profile becomes active.
  if (profile.data) return <NotebookScreen key={profile.data.id} profileId={profile.data.id} />;
  if (profile.error)
    return (
      <ErrorState
        title="Your notebook could not be opened"
        message={profile.error}
        onRetry={profile.reload}
      />
    );
  return <LoadingState />;
}

function NotebookScreen({ profileId }: { profileId: string }) {
  // Made in the initializer, so that later renders keep the same notebook and what it holds.
  const [notebook] = useState(() => createNotebook(profileId));
  const { open, location, openingId, error } = notebook.state();
  const title = usePageField(open, 'title') ?? '';
  // The open page's own folder wins over `location`. Looking into Ships while a page of Boats is
  // open leaves the bar at Boats.
  const place = usePageField(open, 'breadcrumb') ?? location;
  const isAssistantEditing = useLasting(useAssistantPageEdits(notebook));
  const frame = useRef<HTMLElement>(null);
  const isNarrow = useIsNarrow(frame, 720);
  // Null means that the user has not chosen. Then the tree is hidden only if the frame is narrow
  // and a page is open; true or false overrules that.
  const [isTreeWanted, setIsTreeWanted] = useState<boolean | null>(null);
  // Where there is little room, the text has it.
  const isTreeShown = isTreeWanted ?? !(isNarrow && open);
  const [asked, setAsked] = useState<'move' | 'delete' | 'versions' | null>(null);

  // Must stand before the effect that takes `initialPageId`. Effects run in the order they are
  // written, so after that one this check would find null and open the last page as well as the
  // linked one.
  useEffect(() => {
    if (!useNavigation.getState().initialPageId) void notebook.openLastPage();
  }, [notebook]);
  const initialPageId = useNavigation((navigation) => navigation.initialPageId);
  useEffect(() => {
    if (!initialPageId) return;
    // Taken, so that the same link works again.
    useNavigation.setState({ initialPageId: null });
    // Setting the id to null runs this effect once more, which then ends at the check above.
    void notebook.openPage(initialPageId);
  }, [initialPageId, notebook]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever another page is open
  useEffect(() => {
    // A question about a page goes with it.
    setAsked(null);
    // On a narrow frame the tree was called up to pick a page, so it gives way once one is open.
    // On a wide one the user's choice holds from page to page.
    if (isNarrow) setIsTreeWanted(null);
  }, [open]);

  useFollowing(open);
  useEffect(() => {
    // Programs outside may have written meanwhile.
    window.addEventListener('focus', reloadTree);
    return () => window.removeEventListener('focus', reloadTree);
  }, []);

  // A right click asks where to move the page, except in fields and in the text, where the
  // browser's own menu is needed. `closest` also finds an editable element further up, as for a
  // click on a bold word.
  const askToMove = (event: MouseEvent) => {
    if ((event.target as Element).closest('input, textarea, [contenteditable="true"]')) return;
    event.preventDefault();
    if (open) setAsked('move');
  };

  // The editor is keyed by the page, so another page gets a fresh one. Each dialog also needs
  // `open`, as the page can go before the effect above has cleared the question. Deleting hands on
  // `location`, where the user is left afterwards.
  return (
    <Main ref={frame} className="h-full overflow-y-auto">
      <Split
        name="notebook-tree"
        label="Page tree"
        startWidth={270}
        minWidth={220}
        side={<NotebookTreeNav notebook={notebook} />}
        only={isTreeShown ? undefined : 'main'}
        main={
          // biome-ignore lint/a11y/noStaticElementInteractions: the tree moves pages by keyboard
          <div className="flex h-full min-w-0 flex-col" onContextMenu={askToMove}>
            <header className="flex min-h-11 shrink-0 items-center gap-3 border-line border-b px-4">
              {!isTreeShown && (
                <Button size="small" onClick={() => setIsTreeWanted(true)}>
                  <PanelLeftOpen /> All pages
                </Button>
              )}
              <NotebookBreadcrumbBar
                breadcrumb={place}
                pageTitle={title}
                onBreadcrumbChange={notebook.setLocation}
                onMove={open && (() => setAsked('move'))}
              />
            </header>
            {error && (
              <div className="px-4 pt-3">
                <Notice tone="bad" onDismiss={() => notebook.state.setState({ error: null })}>
                  {error}
                </Notice>
              </div>
            )}
            {open ? (
              <PageEditor
                key={open.key}
                notebook={notebook}
                page={open}
                isAssistantEditing={isAssistantEditing}
              />
            ) : (
              <div className="grid min-h-0 flex-1 place-content-center">
                {openingId ? (
                  <LoadingState />
                ) : (
                  <NoPage notebook={notebook} onBegin={() => setIsTreeWanted(true)} />
                )}
              </div>
            )}
            <PageFooter
              page={open}
              isTreeShown={isTreeShown}
              onToggleTree={() => setIsTreeWanted(!isTreeShown)}
              onShowVersions={() => setAsked('versions')}
              onDelete={() => setAsked('delete')}
            />
          </div>
        }
      />
      {open && asked === 'move' && (
        <MovePageDialog notebook={notebook} page={open} onClose={() => setAsked(null)} />
      )}
      {open && asked === 'versions' && (
        <EarlierVersionsDialog
          document={open}
          path={NOTEBOOK + pagePath(profileId, open.id(), '/versions')}
          onClose={() => setAsked(null)}
        />
      )}
      {open && asked === 'delete' && (
        <DeleteDialog
          title="Delete Page"
          onDelete={() => deletePage(notebook, open.id(), location)}
          onClose={() => setAsked(null)}
        >
          Are you sure you want to delete "{title}"? This action cannot be undone.
        </DeleteDialog>
      )}
    </Main>
  );
}

function NoPage({ notebook, onBegin }: { notebook: Notebook; onBegin: () => void }) {
  const tree = useAnswer<NotebookTree>(treePath(notebook.profileId));
  // Nothing is shown until the tree is there, because the place of the new page and the words on
  // the button depend on it.
  if (!tree.data) return null;
  const { pageCount, domains } = tree.data;
  const begin = () => {
    // The location is read at the click. This component does not subscribe to it, so a value from
    // rendering could be out of date.
    const within = findPlaceOfNewPage(notebook.state.getState().location, domains);
    notebook.beginNode({ kind: 'page', within });
    // The user may have hidden the tree, and this brings it back for the node just begun.
    onBegin();
  };
  return (
    <EmptyState
      icon={<NotebookText />}
      title="Pick a page or start a new one"
      hint={
        <>
          Free-form writing organized into folders and subfolders. Click{' '}
          <b className="whitespace-nowrap font-medium text-sun">+ New Page</b> in the left tree to create a
          page in the currently-selected folder, or hover any folder to add a page or subfolder inside it.
          {'\n\n'}
          Lumora is on the top bar any time you want feedback on a page or targeted edits.
        </>
      }
      action={
        <Button look="primary" onClick={begin}>
          {pageCount > 0 ? 'Start a new page' : 'Write the first page'}
        </Button>
      }
    />
  );
}
