/*
 * A small bin button that hands its note to forgetNote, which reports failure and offers the undo
 * itself, so the promise is dropped.
 */
import { Trash2 } from 'lucide-react';
import { IconButton } from '#lib/ui/button.js';
import type { IdentityItem } from '#shared/lumora/lumora-identity.js';
import { forgetNote } from './change-note.js';

export function ForgetButton({ item }: { item: IdentityItem }) {
  return (
    <IconButton
      label="Forget this"
      size="small"
      className="hover:text-bad"
      onClick={() => void forgetNote(item)}
    >
      <Trash2 />
    </IconButton>
  );
}
