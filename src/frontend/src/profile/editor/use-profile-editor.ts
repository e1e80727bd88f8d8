import { useQuery } from '@tanstack/react-query';
import { fieldOf, readSummary } from '../../../../shared/profile-portrait.js';
import { type JsonRecord, textOf } from '../../../../shared/unknown-values.js';
import { useForm } from '../../lib/forms/use-form.js';
import { loadStoredProfile, reloadProfile, saveProfileFields } from '../../lib/stored-profile.js';
import { answers } from '../../lib/use-answer.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { showNotice, tellInNotice } from '../show-notice.js';
import { nameField, PROFILE_EDITOR_FIELDS, type ProfileField } from './profile-editor-fields.js';

export type FieldValue = string | unknown[];

const FIELDS = Object.values(PROFILE_EDITOR_FIELDS).flat();

function useStoredProfile() {
  // Begins like the routes' own addresses, and is asked for again with them.
  return useQuery({ queryKey: ['/api/profile#stored'], queryFn: loadStoredProfile }, answers);
}

/** Whether there is more to read than the name, which everybody gives at the beginning. Null until it is known. */
export function useHasProfile(): boolean | null {
  const { data, error } = useStoredProfile();
  if (!data) return error ? false : null;
  const { 'core_profile.name': _, ...fields } = readFields(data);
  return [readSummary(data), ...Object.values(fields)].some((value) => value.length > 0);
}

/** Who the user is and what they know, as far as the profile tells it. */
export function useProfileFacts(): { label: string; value: string }[] {
  const values = readFields(useStoredProfile().data ?? {});
  const { Identity = [], 'Expertise & Values': expertise = [] } = PROFILE_EDITOR_FIELDS;
  return [...Identity, ...expertise]
    .map(({ path }) => ({ label: nameField(path), value: [values[path]].flat().map(textOf).join(', ') }))
    .filter(({ value }) => value !== '');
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
      await form.save(async (changes) => {
        await saveProfileFields(addTyped(changes, values), stored);
        await reloadProfile();
      });
      showNotice('Profile saved.');
    });

  return {
    summary: readSummary(data ?? {}),
    isLoading: !data && !error,
    loadError: data ? null : (error?.message ?? null),
    reload: () => void refetch(),
    readField: ({ path }: ProfileField) => values[path]!,
    /** Undefined where the user has written nothing over what is stored. */
    readEdit: ({ path }: ProfileField) => form.changes[path],
    changeField: ({ path }: ProfileField, value: FieldValue) => form.change({ [path]: value }),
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

function readFields(profile: JsonRecord): Record<string, FieldValue> {
  const fields = FIELDS.map(({ path, type }) => {
    const value = fieldOf(profile, path);
    return [path, type === 'list' ? (Array.isArray(value) ? value : []) : textOf(value)] as const;
  });
  return Object.fromEntries(fields);
}

const NOTHING_TYPED = Object.fromEntries(FIELDS.map(({ path }) => [itemOf(path), '']));

/** The name of the form's field in which the next item of a list is typed. */
function itemOf(path: string): string {
  return `${path}+`;
}

/** What was typed and not added yet belongs to its list: whoever saves means all that they see. */
function addTyped(changes: JsonRecord, values: Record<string, FieldValue>): JsonRecord {
  const changed = FIELDS.flatMap(({ path }) => {
    const typed = textOf(values[itemOf(path)]).trim();
    if (typed) return [[path, [...(values[path] ?? []), typed]]];
    return path in changes ? [[path, changes[path]]] : [];
  });
  return Object.fromEntries(changed);
}
