import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { create } from 'zustand';
import { fieldOf, readSummary } from '../../../../shared/profile-portrait.js';
import { errorMessage, type JsonRecord, textOf } from '../../../../shared/unknown-values.js';
import { loadStoredProfile, reloadProfile, saveProfileFields } from '../../lib/stored-profile.js';
import { answers } from '../../lib/use-answer.js';
import { showNotice } from '../show-notice.js';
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
  const [isSaving, setIsSaving] = useState(false);

  function readField({ path, type }: ProfileField): FieldValue {
    const value = edits[path] ?? fieldOf(data ?? {}, path);
    return type === 'list' ? (Array.isArray(value) ? value : []) : textOf(value);
  }

  async function save(): Promise<void> {
    setIsSaving(true);
    try {
      await saveProfileFields(edits satisfies JsonRecord);
      await reloadProfile();
      useEdits.setState((known) => withoutSaved(known, edits), true);
      showNotice('Profile saved.');
    } catch (error) {
      showNotice(`Save failed: ${errorMessage(error) || 'Unknown error'}`, 5000);
    }
    setIsSaving(false);
  }

  return {
    summary: readSummary(data ?? {}),
    isLoading: !data && !error,
    loadError: data ? null : (error?.message ?? null),
    reload: () => void refetch(),
    readField,
    isDirty: Object.keys(edits).length > 0,
    isSaving,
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
