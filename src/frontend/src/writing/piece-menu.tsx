/*
 * Offers export, publishing, saving a state and deletion of the open piece in one menu. Export and
 * saving a state open a dialog that is held here, while publishing and deletion call the functions
 * that their hooks return. The first three need a draft with text in it; deletion is possible
 * without one.
 */
import { Bookmark, BookOpenCheck, FileDown, MoreHorizontal, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { IconButton } from '#lib/ui/button.js';
import { Menu } from '#lib/ui/menu.js';
import { PieceExportDialog } from './export/piece-export-dialog.js';
import { usePublish } from './export/use-publish.js';
import { usePiece } from './state/use-writing.js';
import { SaveStateDialog } from './steps/save-state-dialog.js';
import type { Steps } from './steps/use-steps.js';
import { useDeletePiece } from './use-delete-piece.js';

/** What else can be done with the open piece. */
export function PieceMenu({ steps }: { steps: Steps }) {
  const { id, draft, title } = usePiece();
  const deletePiece = useDeletePiece();
  // One value for both dialogs, so they can never be open together. Each is mounted only while it
  // is named here, and so starts afresh every time.
  const [dialog, setDialog] = useState<'export' | 'state' | null>(null);
  const close = () => setDialog(null);
  const publish = usePublish();
  // A draft of nothing but spaces and line breaks counts as empty too.
  const isEmpty = !draft.trim();
  // The dialogs stand beside the menu and not inside its entries, so they do not depend on the
  // menu staying open.
  return (
    <>
      <Menu
        align="end"
        trigger={
          <IconButton label="More">
            <MoreHorizontal />
          </IconButton>
        }
        entries={[
          {
            label: 'Export…',
            icon: <FileDown />,
            disabled: isEmpty,
            onSelect: () => setDialog('export'),
          },
          {
            label: 'Publish to Notebook…',
            icon: <BookOpenCheck />,
            disabled: isEmpty,
            onSelect: () => void publish(),
          },
          {
            label: 'Save State…',
            icon: <Bookmark />,
            disabled: isEmpty,
            onSelect: () => setDialog('state'),
          },
          'separator',
          {
            label: 'Delete…',
            icon: <Trash2 />,
            isDanger: true,
            onSelect: () => void deletePiece({ id, title }),
          },
        ]}
      />
      {dialog === 'export' && <PieceExportDialog onClose={close} />}
      {dialog === 'state' && <SaveStateDialog onSave={steps.keepState} onClose={close} />}
    </>
  );
}
