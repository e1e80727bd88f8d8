import { useQuery } from '@tanstack/react-query';
import { pick } from '#lib/forms/begun-forms.js';
import { useForm } from '#lib/forms/use-form.js';
import { answers } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { loadIntroducedProfile, reloadProfile, saveProfileFields } from '#lib/settings/stored-profile.js';
import { fieldOf, readSummary } from '#shared/profile/profile-portrait.js';
import { type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { offerTakeBack, tellInNotice } from '../show-notice.js';
import { PROFILE_EDITOR_FIELDS, type ProfileField } from './profile-editor-fields.js';

export type FieldValue = string | unknown[];

export const PROFILE_FIELDS = Object.values(PROFILE_EDITOR_FIELDS).flat();

/** The stored profile, with the name and profession from the set-up until it tells them itself. */
export function useStoredProfile() {
  // Begins like the routes' own addresses, and is asked for again with them.
  return useQuery({ queryKey: ['/api/profile#stored'], queryFn: loadIntroducedProfile }, answers);
}

/** Whether there is more to read than what everybody is asked at the beginning. */
export function isTold(profile: JsonRecord): boolean {
  const {
    'core_profile.name': _name,
    'core_profile.profession': _profession,
    ...fields
  } = readFields(profile);
  return [readSummary(profile), ...Object.values(fields)].some((value) => value.length > 0);
}

/** The stored profile with the user's edits over it, so that what changes elsewhere shows in the other fields. */
export function useProfileEditor() {
  const { data, error, refetch } = useStoredProfile();
  const stored = readFields(data ?? {});
  const form = useForm({ name: 'profile', stored: { ...stored, ...NOTHING_TYPED } });
  const { values } = form;
  const { attempt, isRunning } = useAttempts(tellInNotice);

  const save = () =>
    attempt('Save failed', async () => {
      let saved: JsonRecord = {};
      await form.save(async (changes) => {
        saved = addTyped(changes, values);
        await saveProfileFields(saved, stored);
        await reloadProfile();
      });
      const before = pick(stored, Object.keys(saved));
      offerTakeBack('Profile saved.', async () => {
        await saveProfileFields(before, { ...stored, ...saved });
        await reloadProfile();
      });
    });

  return {
    isLoading: !data && !error,
    loadError: data ? null : (error?.message ?? null),
    reload: () => void refetch(),
    readField: ({ path }: ProfileField) => values[path]!,
    /** Undefined where the user has written nothing over what is stored. */
    readEdit: ({ path }: ProfileField) => form.changes[path],
    isEdited: ({ path }: ProfileField) => path in form.changes || itemOf(path) in form.changes,
    changeField: ({ path }: ProfileField, value: FieldValue) => form.change({ [path]: value }),
    resetField: ({ path }: ProfileField) => form.change({ [path]: stored[path], [itemOf(path)]: '' }),
    /** The next item of a list, while it is typed. */
    entryOf: ({ path }: ProfileField) =>
      [
        textOf(values[itemOf(path)]),
        (next: string | ((text: string) => string)) =>
          form.change((now) => {
            const typed = textOf(now[itemOf(path)]);
            return { [itemOf(path)]: typeof next === 'function' ? next(typed) : next };
          }),
      ] as const,
    isDirty: form.isChanged,
    isSaving: isRunning(),
    save,
    discard: form.forget,
  };
}

export type ProfileEditor = ReturnType<typeof useProfileEditor>;

/** The values of all fields, by their paths. */
export function readFields(profile: JsonRecord): Record<string, FieldValue> {
  const fields = PROFILE_FIELDS.map(({ path, type }) => {
    const value = fieldOf(profile, path);
    return [path, type === 'list' ? (Array.isArray(value) ? value : []) : toWords(textOf(value))] as const;
  });
  return Object.fromEntries(fields);
}

/** Models may give a label, such as "warm_conversational", where people write words. */
function toWords(text: string): string {
  return /^[a-z\d]+(?:_[a-z\d]+)+$/.test(text) ? text.replaceAll('_', ' ') : text;
}

const NOTHING_TYPED = Object.fromEntries(PROFILE_FIELDS.map(({ path }) => [itemOf(path), '']));

/** The name of the form's field in which the next item of a list is typed. */
function itemOf(path: string): string {
  return `${path}+`;
}

/** What was typed and not added yet belongs to its list: whoever saves means all that they see. */
function addTyped(changes: JsonRecord, values: Record<string, FieldValue>): JsonRecord {
  const changed = PROFILE_FIELDS.flatMap(({ path }) => {
    const typed = textOf(values[itemOf(path)]).trim();
    if (typed) return [[path, [...(values[path] ?? []), typed]]];
    return path in changes ? [[path, changes[path]]] : [];
  });
  return Object.fromEntries(changed);
}
