import { useState } from 'react';
import type { PressProfile } from '../../../../shared/writing.js';
import type { PressProfileAnswer } from '../../../../shared/writing-requests.js';
import { confirm } from '../../lib/confirm.js';
import { reloadAnswers } from '../../lib/use-answer.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { attachProfile } from '../attach-profile.js';
import { useWriting } from '../state/use-writing.js';
import { askWriting } from '../state/writing-requests.js';
import { fillForm, PRESS_PROFILES, trimForm } from './press-profile-form.js';

/** `onDone` gets the profile as it was stored, or null after its deletion. */
export function usePressProfileEditor(
  profile: PressProfile | undefined,
  onDone: (profile: PressProfile | null) => void,
) {
  const writing = useWriting();
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const [form, setForm] = useState(() => fillForm(profile));

  async function save(): Promise<void> {
    const body = trimForm(form);
    if (!body.label) return setError('Label is required (typically the organization name)');
    let stored = profile;
    const isSaved = await attempt({ otherwise: 'Failed to save press profile' }, async () => {
      const answer = await askWriting<PressProfileAnswer>(
        profile ? `${PRESS_PROFILES}/${profile.id}` : PRESS_PROFILES,
        { failure: 'Save failed', method: profile ? 'PATCH' : 'POST', body },
      );
      stored = answer.profile;
      await reloadAnswers(PRESS_PROFILES);
      const piece = writing.readPiece();
      // Whoever makes their first profile while writing a release wants it there.
      if (!profile && piece?.writingType === 'press_release' && !piece.pressProfileId) {
        await attachProfile(writing, piece.id, { pressProfileId: answer.profile.id });
      }
    });
    if (isSaved) onDone(stored ?? null);
  }

  async function remove({ id }: PressProfile): Promise<void> {
    const isDone = await confirm({
      title: 'Delete this press profile?',
      message:
        'Delete this press profile? Pieces that referenced it will lose the link (the press profile is detached but pieces themselves remain intact).',
      confirmLabel: 'Delete',
      isDestructive: true,
      work: () => askWriting(`${PRESS_PROFILES}/${id}`, { failure: 'Delete failed', method: 'DELETE' }),
    });
    if (!isDone) return;
    if (writing.readPiece()?.pressProfileId === id) void writing.savePiece({ pressProfileId: null });
    void reloadAnswers(PRESS_PROFILES);
    onDone(null);
  }

  return { form, setForm, save, remove, error, isSaving: isRunning() };
}
