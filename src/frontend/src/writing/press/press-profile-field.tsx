/*
 * Lets the writer choose the press profile of the open piece and opens an editor to make or change
 * one. The list comes from the server and the choice from the piece, where savePiece writes it
 * back, so the only state held here is which editor is shown.
 */
import { Pencil, Plus } from 'lucide-react';
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { IconButton } from '#lib/ui/button.js';
import { Select } from '#lib/ui/select.js';
import type { PressProfileList } from '#shared/writing/writing-requests.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { PressProfileEditor } from './press-profile-editor.js';
import { PRESS_PROFILES } from './press-profile-form.js';

/** Who issues the release. */
export function PressProfileField() {
  const { savePiece } = useWriting();
  const { pressProfileId } = usePiece();
  const { data, error } = useAnswer<PressProfileList>(PRESS_PROFILES);
  // With 'edit' the editor gets the chosen profile, with 'new' it gets none and starts empty.
  const [shown, setShown] = useState<'edit' | 'new' | null>(null);
  const profiles = data?.profiles ?? [];
  // Undefined while the list is loading or when it does not hold the piece's id. The select then
  // falls back to "No press profile", and the edit button is left out.
  const chosen = profiles.find(({ id }) => id === pressProfileId);
  return (
    <div className="flex items-start gap-1.5">
      <Select
        className="min-w-0 flex-1"
        label="Press profile"
        hint={error ?? 'The organization, its "About" paragraph and its media contact.'}
        value={chosen?.id ?? ''}
        options={[
          { value: '', label: 'No press profile' },
          ...profiles.map(({ id, label }) => ({ value: id, label })),
        ]}
        onChange={(id) => void savePiece({ pressProfileId: id || null })}
      />
      <div className="flex pt-7">
        {chosen && (
          <IconButton label="Edit this press profile" onClick={() => setShown('edit')}>
            <Pencil />
          </IconButton>
        )}
        <IconButton label="New press profile" onClick={() => setShown('new')}>
          <Plus />
        </IconButton>
      </div>
      {shown && (
        <PressProfileEditor profile={shown === 'edit' ? chosen : undefined} onClose={() => setShown(null)} />
      )}
    </div>
  );
}
