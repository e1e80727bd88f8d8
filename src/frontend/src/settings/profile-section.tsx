/*
 * Edits the user's name and profession as a draft and sends both to the server on submit. The form
 * helper holds the draft and tells whether it differs from the stored profile, which governs the
 * buttons. A save runs through three layers: attempt reports a failure, form.save runs the
 * sending, and send posts the data and then updates the local answer.
 */
import type { FormEvent } from 'react';
import { useForm } from '#lib/forms/use-form.js';
import { sendJson } from '#lib/server/api.js';
import { setAnswer } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { TextField } from '#lib/ui/field.js';
import { showToast } from '#lib/window/toast.js';
import type { UserIdentity } from '#shared/profile/user-profile.js';

type ProfileSectionProps = { profile: UserIdentity; setStatus: (status: string) => void };

export function ProfileSection({ profile, setStatus }: ProfileSectionProps) {
  const form = useForm({ name: 'user-profile', stored: profile });
  const { name, profession } = form.values;

  const save = async (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Repeats the rule of the submit button, so that save keeps it on its own; a name of blanks
    // counts as missing.
    if (!name.trim()) {
      showToast('Please enter your name first');
      return;
    }
    setStatus('Saving user profile...');
    const send = async () => {
      // Built once, so that the server and the local answer get the same values: ' Ann ' becomes
      // 'Ann' in both.
      const saved: UserIdentity = { name: name.trim(), profession: profession.trim() };
      await sendJson('POST', '/api/user-profile', saved);
      // Stands after the awaited request, so a refused profile does not get into the local answer.
      setAnswer('/api/user-profile', () => saved);
      showToast('User profile saved successfully!', 3000, 'success');
    };
    await attempt('Failed to save user profile', () => form.save(send));
  };

  return (
    <Card title="User Profile">
      <form onSubmit={save} className="flex flex-col items-start gap-4">
        <div className="grid w-full grid-cols-2 gap-4">
          <TextField
            label="Your Name *"
            placeholder="e.g., Alex Smith"
            value={name}
            onChange={(event) => form.change({ name: event.target.value })}
          />
          <TextField
            label="Profession"
            placeholder="e.g., Software Developer"
            value={profession}
            onChange={(event) => form.change({ profession: event.target.value })}
          />
        </div>
        <div className="flex gap-2">
          <Button
            type="submit"
            look={form.isChanged ? 'primary' : 'secondary'}
            disabled={!name.trim() || !form.isChanged}
          >
            Save Profile
          </Button>
          {form.isChanged && (
            <Button look="quiet" onClick={form.forget}>
              Discard
            </Button>
          )}
        </div>
      </form>
    </Card>
  );
}
