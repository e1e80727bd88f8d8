/*
 * Creates or edits a press profile in a dialog. The form from `usePressProfileEditor` holds all
 * values: the fields read from it and write back through `form.change`, and FormDialog is handed
 * the same form for saving. Whether a `profile` is given decides the wording and whether there is
 * a delete button.
 */
import { Button } from '#lib/ui/button.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { FormDialog } from '#lib/ui/form-dialog.js';
import type { PressProfile } from '#shared/writing/writing.js';
import { FieldGroup } from './field-group.js';
import { holdsText } from './press-profile-form.js';
import { usePressProfileEditor } from './use-press-profile-editor.js';

type PressProfileEditorProps = {
  /** Missing for a new one. */
  profile?: PressProfile;
  /**
   * Gets the profile that `save` returned, not the values as typed. It is not called after a
   * deletion.
   */
  onSaved?: (profile: PressProfile) => void;
  /**
   * Also called after a deletion, but only if `remove` gives a truthy answer; otherwise the dialog
   * stays open.
   */
  onClose: () => void;
};

/**
 * The order here is the order on the screen. Wide fields take a row each, so the year and the
 * industry share one. `as const` keeps every name a literal type, which lets FieldGroup check it
 * against the keys of `organization`; as plain strings the names would not compile.
 */
const ORGANIZATION = [
  { name: 'name', label: 'Legal name', placeholder: 'Harbour Lights Press Ltd.', isWide: true },
  { name: 'url', label: 'URL', placeholder: 'https://example.com', isWide: true },
  {
    name: 'logoUrl',
    label: 'Logo URL (optional, for schema)',
    placeholder: 'https://example.com/logo.png',
    isWide: true,
  },
  { name: 'foundingYear', label: 'Founded (optional)', placeholder: '2024', maxLength: 20 },
  { name: 'industry', label: 'Industry (optional)', placeholder: 'Software, AI, etc.' },
  {
    name: 'location',
    label: 'Location (optional — used for dateline city)',
    placeholder: 'Portland, Maine, USA',
    isWide: true,
  },
] as const;

/**
 * Name and role share the first row, and the wide fields follow below. None of these sets a
 * `maxLength`, so FieldGroup passes no limit on.
 */
const MEDIA_CONTACT = [
  { name: 'name', label: 'Name', placeholder: 'Ines Marlow' },
  { name: 'role', label: 'Role / Title', placeholder: 'Head of Communications' },
  { name: 'email', label: 'Email', placeholder: 'press@example.com', isWide: true },
  {
    name: 'phone',
    label: "Phone (optional — leave blank if you don't want a public phone in the release)",
    placeholder: '+1 207 555 0100',
    isWide: true,
  },
] as const;

/** What stays the same in all releases of one organisation. */
export function PressProfileEditor({ profile, onSaved, onClose }: PressProfileEditorProps) {
  // Undefined for a new profile, so the hook has to provide values to start from in both cases.
  const { form, save, remove } = usePressProfileEditor(profile);
  // Each field hands `form.change` one top-level entry. For the two groups that is the whole
  // group, because FieldGroup copies the untouched fields along: editing the URL also passes on
  // the name, the logo and the rest.
  const { values } = form;
  // The label is the only value that `canSave` asks for, and one made of spaces is not enough.
  // Whether leaving needs a question depends on the current values alone, not on a comparison with
  // the stored profile.
  return (
    <FormDialog
      form={form}
      title={profile ? 'Edit Press Profile' : 'New Press Profile'}
      description="Reusable organization boilerplate + media contact for press releases. Attach to any press release piece."
      closesOnPressOutside={false}
      saveLabel={profile ? 'Save Changes' : 'Create Profile'}
      savingLabel="Saving…"
      canSave={values.label.trim() !== ''}
      failure={{ otherwise: 'Failed to save press profile' }}
      onSave={async (changes) => {
        // Awaited before anyone is told. If `save` rejects, `onSaved` is not reached, and the
        // rejection passes on to FormDialog, which has the words for a failure.
        const stored = await save(changes);
        onSaved?.(stored);
      }}
      onClose={onClose}
      leaving={{
        isAsked: holdsText(values),
        message: 'Closing this Press Profile editor will discard your edits.',
      }}
      aside={
        profile && (
          <Button
            look="danger"
            className="mr-auto"
            onClick={async () => (await remove(profile)) && onClose()}
          >
            Delete
          </Button>
        )
      }
    >
      <TextField
        label="Profile Label"
        maxLength={120}
        placeholder="Harbour Lights Press, my consultancy…"
        hint="Used to identify the profile in the picker. Typically the organization name."
        value={values.label}
        onChange={({ target }) => form.change({ label: target.value })}
      />
      <FieldGroup
        title="Organization"
        fields={ORGANIZATION}
        values={values.organization}
        onChange={(organization) => form.change({ organization })}
      />
      <TextArea
        label={'"About" Boilerplate Paragraph'}
        rows={5}
        maxLength={5000}
        placeholder="Harbour Lights Press publishes field guides and logbooks for people who live by the sea. Founded by two retired pilots, it works with forty authors in nine countries, prints on recycled paper, and gives a tenth of its income to the lifeboats. Its books are found in harbours from Maine to Tromsø."
        hint={
          'The "About [Company]" paragraph that appears near the end of every release. ~50-100 words, stays static across releases for this organization.'
        }
        value={values.boilerplate}
        onChange={({ target }) => form.change({ boilerplate: target.value })}
      />
      <FieldGroup
        title="Media Contact"
        fields={MEDIA_CONTACT}
        values={values.mediaContact}
        onChange={(mediaContact) => form.change({ mediaContact })}
      />
    </FormDialog>
  );
}
