/*
 * Lets the user pick the tone profile of the open piece, look at the picked one, or make another.
 * The list is fetched for the piece's writing type, and the choice is saved on the piece. Editor
 * and viewer are dialogs mounted only while shown, one at a time.
 */
import { Eye, Plus } from 'lucide-react';
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { IconButton } from '#lib/ui/button.js';
import { Select } from '#lib/ui/select.js';
import type { ToneProfileList } from '#shared/writing/writing-requests.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { ToneProfileEditor } from './tone-profile-editor.js';
import { ToneProfileViewer } from './tone-profile-viewer.js';
import { TONE_PROFILES } from './use-tone-editor.js';

/** In whose voice the models write. */
export function ToneProfileField() {
  const { savePiece } = useWriting();
  const { writingType, toneProfileId } = usePiece();
  // The path begins with TONE_PROFILES, the same prefix that the editor and the viewer name when
  // they have changed the profiles.
  const { data, error } = useAnswer<ToneProfileList>(`${TONE_PROFILES}?writingType=${writingType}`);
  const [shown, setShown] = useState<'editor' | 'viewer' | null>(null);
  const close = () => setShown(null);
  const profiles = data?.profiles ?? [];
  // Undefined while the list loads, when the piece has no profile, and when its id is not in the
  // list. The select then falls back to the empty value, which is saved as null if picked, and the
  // viewer is not offered.
  const chosen = profiles.find(({ id }) => id === toneProfileId);
  return (
    <div className="flex items-start gap-1.5">
      <Select
        className="min-w-0 flex-1"
        label="Voice"
        hint={
          error ??
          (data && profiles.length === 0 ? 'Add texts of yours, and drafts will sound like you.' : undefined)
        }
        value={chosen?.id ?? ''}
        options={[
          { value: '', label: 'No tone profile' },
          ...profiles.map(({ id, label }) => ({ value: id, label })),
        ]}
        onChange={(id) => void savePiece({ toneProfileId: id || null })}
      />
      <div className="flex pt-7">
        {chosen && (
          <IconButton label="View this tone profile" onClick={() => setShown('viewer')}>
            <Eye />
          </IconButton>
        )}
        <IconButton label="New tone profile" onClick={() => setShown('editor')}>
          <Plus />
        </IconButton>
      </div>
      {shown === 'editor' && <ToneProfileEditor onClose={close} />}
      {shown === 'viewer' && chosen && <ToneProfileViewer profile={chosen} onClose={close} />}
    </div>
  );
}
