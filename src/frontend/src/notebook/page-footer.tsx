/*
 * Draws the notebook's footer: a button for the page tree and, while a page is open, buttons for
 * its versions and its deletion and a note on its saving. It keeps no state of its own and hands
 * each click to a callback.
 */
import { History, PanelLeftClose, PanelLeftOpen, Trash2 } from 'lucide-react';
import { SavingNote } from '#lib/documents/saving-note.js';
import { Button } from '#lib/ui/button.js';
import type { PageDocument } from './page-document.js';

type PageFooterProps = {
  /**
   * Null while no page is open, which leaves only the button for the tree.
   */
  page: PageDocument | null;
  /**
   * The button names what a click will do: true gives "Hide" with the closing icon.
   */
  isTreeShown: boolean;
  onToggleTree: () => void;
  onShowVersions: () => void;
  onDelete: () => void;
};

export function PageFooter({ page, isTreeShown, onToggleTree, onShowVersions, onDelete }: PageFooterProps) {
  return (
    <footer className="flex min-h-10 shrink-0 flex-wrap items-center gap-1 border-line border-t px-3 py-1">
      <Button look="quiet" size="small" onClick={onToggleTree}>
        {isTreeShown ? <PanelLeftClose /> : <PanelLeftOpen />}
        {isTreeShown ? 'Hide' : 'Show'} Page Tree
      </Button>
      {page && (
        <Button look="quiet" size="small" onClick={onShowVersions}>
          <History /> Earlier versions
        </Button>
      )}
      {page && (
        <Button
          look="quiet"
          size="small"
          title="Delete this page"
          className="hover:text-bad"
          onClick={onDelete}
        >
          <Trash2 /> Delete Page
        </Button>
      )}
      {page && (
        <div className="ml-auto min-w-0">
          <SavingNote document={page} />
        </div>
      )}
    </footer>
  );
}
