import { useQuery } from '@tanstack/react-query';
import { create } from 'zustand';
import { fieldOf, readSummary } from '../../../../shared/profile-portrait.js';
import { type JsonRecord, textOf } from '../../../../shared/unknown-values.js';
import { loadStoredProfile, reloadProfile, saveProfileFields } from '../../lib/stored-profile.js';
import { answers } from '../../lib/use-answer.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { showNotice, tellInNotice } from '../show-notice.js';
import { withoutSaved } from '../unsaved-changes.js';
import type { ProfileField } from './profile-editor-fields.js';

export type FieldValue = string | unknown[];

/** What the user has written and not saved. The section and the screen around it close with one click, and it stays. */
const useEdits = create<Record<string, FieldValue>>(() => ({}));

/** The stored profile with the user's edits over it, so that what changes elsewhere shows in the other fields. */
export function useProfileEditor() {
  const { data, error, refetch } = useQuery(
    // Begins like the routes' own addresses, and is asked for again with them.
    { queryKey: ['/api/profile#stored'], queryFn: loadStoredProfile },
    answers,
  );
  const edits = useEdits();
  const { attempt, isRunning } = useAttempts(tellInNotice);

  function readField({ path, type }: ProfileField): FieldValue {
    const value = edits[path] ?? fieldOf(data ?? {}, path);
    return type === 'list' ? (Array.isArray(value) ? value : []) : textOf(value);
  }

  const save = () =>
    attempt('Save failed', async () => {
      await saveProfileFields(edits satisfies JsonRecord);
      await reloadProfile();
      useEdits.setState((known) => withoutSaved(known, edits), true);
      showNotice('Profile saved.');
    });

  return {
    summary: readSummary(data ?? {}),
    isLoading: !data && !error,
    loadError: data ? null : (error?.message ?? null),
    reload: () => void refetch(),
    readField,
    isDirty: Object.keys(edits).length > 0,
    isSaving: isRunning(),
    save,
    discard: () => useEdits.setState({}, true),
  };
}

export function changeField(path: string, value: FieldValue): void {
  useEdits.setState({ [path]: value });
}

/** Undefined where the user has written nothing over what is stored. */
export function readEdit(path: string): FieldValue | undefined {
  return useEdits.getState()[path];
}
