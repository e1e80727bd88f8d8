/*
 * Holds the form of one press profile and the requests that create, change or delete it. A save
 * sends the trimmed form, reloads the list of profiles and may attach a new one to the open piece.
 * A removal asks first, then clears the form, the link of the open piece and the list.
 */
import { useForm } from '#lib/forms/use-form.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { confirm } from '#lib/window/confirm.js';
import type { PressProfile } from '#shared/writing/writing.js';
import type { PressProfileAnswer } from '#shared/writing/writing-requests.js';
import { attachProfile } from '../attach-profile.js';
import { useWriting } from '../state/use-writing.js';
import { askWriting } from '../state/writing-requests.js';
import { fillForm, PRESS_PROFILES, type PressProfileForm, trimForm } from './press-profile-form.js';

/** A new press profile, or changes of the one that is given. */
export function usePressProfileEditor(profile?: PressProfile) {
  const writing = useWriting();
  const form = useForm({ name: `press-profile/${profile?.id ?? ''}`, stored: fillForm(profile) });

  /** Gives the profile as it was stored. */
  async function save(changes: Partial<PressProfileForm>): Promise<PressProfile> {
    // `changes` only says which fields to send, while their values come from the form. With {
    // label } a PATCH carries the trimmed label alone; one changed line of the organization sends
    // that whole group.
    const body = trimForm(form.values);
    const answer = await askWriting<PressProfileAnswer>(
      profile ? `${PRESS_PROFILES}/${profile.id}` : PRESS_PROFILES,
      {
        failure: 'Save failed',
        method: profile ? 'PATCH' : 'POST',
        body: profile ? Object.fromEntries(Object.entries(body).filter(([field]) => field in changes)) : body,
      },
    );
    // Comes before the piece gets the new id, since the select looks the id up in this list.
    await reloadAnswers(PRESS_PROFILES);
    const piece = writing.readPiece();
    // Whoever makes their first profile while writing a release wants it there.
    if (!profile && piece?.writingType === 'press_release' && !piece.pressProfileId) {
      await attachProfile(writing, piece.id, { pressProfileId: answer.profile.id });
    }
    return answer.profile;
  }

  /** Gives whether it is gone. */
  async function remove({ id }: PressProfile): Promise<boolean> {
    const isDone = await confirm({
      title: 'Delete this press profile?',
      message:
        'Delete this press profile? Pieces that referenced it will lose the link (the press profile is detached but pieces themselves remain intact).',
      confirmLabel: 'Delete',
      isDestructive: true,
      work: () => askWriting(`${PRESS_PROFILES}/${id}`, { failure: 'Delete failed', method: 'DELETE' }),
    });
    // Without a confirmed deletion, the form and the piece stay as they are.
    if (!isDone) return false;
    form.forget();
    if (writing.readPiece()?.pressProfileId === id) void writing.savePiece({ pressProfileId: null });
    void reloadAnswers(PRESS_PROFILES);
    return true;
  }

  return { form, save, remove };
}
