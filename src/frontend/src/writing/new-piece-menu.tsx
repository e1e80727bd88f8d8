/*
 * Draws the "New" button and the menu behind it. A writing type calls createPiece on the shared
 * writing state, while the two "Compose" entries set a local dialog state. That state decides
 * which dialog is mounted beside the menu, and the dialog clears it through onClose.
 */
import { Layers, MessagesSquare, Plus } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Menu } from '#lib/ui/menu.js';
import { ComposeDialog } from './compose/compose-dialog.js';
import { InterviewDialog } from './interview/interview-dialog.js';
import { useWriting, useWritingState } from './state/use-writing.js';
import { WRITING_TYPES } from './writing-types.js';

/** The ways to begin a piece. For the first one, the screen has a button that stands out more. */
export function NewPieceMenu({ isFirst }: { isFirst: boolean }) {
  const writing = useWriting();
  const isCreating = useWritingState((state) => state.isCreating);
  // One value instead of two flags, so both dialogs can never be open at once. With null neither
  // is mounted, so a dialog begins with fresh state each time it opens.
  const [dialog, setDialog] = useState<'compose' | 'interview' | null>(null);
  const close = () => setDialog(null);
  return (
    <>
      <Menu
        align="end"
        trigger={
          <Button look={isFirst ? 'secondary' : 'primary'} isBusy={isCreating}>
            {!isCreating && <Plus />} New
          </Button>
        }
        entries={[
          ...WRITING_TYPES.map(({ value, label }) => ({
            label,
            onSelect: () => void writing.createPiece(value),
          })),
          'separator',
          { label: 'Compose from drafts…', icon: <Layers />, onSelect: () => setDialog('compose') },
          {
            label: 'Compose from Q&A…',
            icon: <MessagesSquare />,
            onSelect: () => setDialog('interview'),
          },
        ]}
      />
      {dialog === 'compose' && <ComposeDialog onClose={close} />}
      {dialog === 'interview' && <InterviewDialog onClose={close} />}
    </>
  );
}
