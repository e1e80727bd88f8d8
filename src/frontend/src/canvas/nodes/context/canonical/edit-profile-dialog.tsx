/*
 * Lets the user edit a profile as indented JSON in a form dialog. On saving, the text goes to
 * `saveEditedProfile` together with the profile it was made from, which is the base for telling
 * the user's changes from those of others. `onSaved` runs only after the save has succeeded.
 */
import { useForm } from '#lib/forms/use-form.js';
import { TextArea } from '#lib/ui/field.js';
import { FormDialog } from '#lib/ui/form-dialog.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { saveEditedProfile } from './canonical-profile.js';

type EditProfileDialogProps = { profile: JsonRecord; onClose: () => void; onSaved: () => void };

export function EditProfileDialog({ profile, onClose, onSaved }: EditProfileDialogProps) {
  // The profile is wrapped in its `kestrelbAY_profile` key, so that the text has the shape of a
  // whole profile file and further keys can stand beside it.
  const form = useForm({
    name: 'profile-json',
    stored: { text: JSON.stringify({ kestrelbAY_profile: profile }, null, 2) },
  });
  return (
    <FormDialog
      form={form}
      width="large"
      title="Edit Profile JSON"
      saveLabel="Save"
      savingLabel="Saving…"
      failure="Save failed: {status}"
      onSave={(_changes, { text }) => saveEditedProfile(text, profile).then(onSaved)}
      onClose={onClose}
    >
      <TextArea
        label="Profile"
        isLabelHidden
        autoFocus
        rows={24}
        spellCheck={false}
        value={form.values.text}
        onChange={({ target }) => form.change({ text: target.value })}
        style={{ fontFamily: 'var(--font-mono)' }}
      />
    </FormDialog>
  );
}
