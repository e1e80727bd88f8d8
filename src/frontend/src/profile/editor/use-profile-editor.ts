import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { fieldOf, readSummary } from '../../../../shared/profile-portrait.js';
import { errorMessage, type JsonRecord, textOf } from '../../../../shared/records.js';
import { loadStoredProfile, reloadProfile, saveProfileFields } from '../../lib/stored-profile.js';
import { answers } from '../../lib/use-answer.js';
import { showNotice } from '../show-notice.js';
import { withoutSaved } from '../unsaved-changes.js';
import type { ProfileField } from './profile-editor-fields.js';

export type FieldValue = string | unknown[];

/** The stored profile with the user's edits over it, so that what changes elsewhere shows in the other fields. */
export function useProfileEditor() {
  const { data, error, refetch } = useQuery(
    // Begins like the routes' own addresses, and is asked for again with them.
    { queryKey: ['/api/profile#stored'], queryFn: loadStoredProfile },
    answers,
  );
  const [changes, setChanges] = useState<Record<string, FieldValue>>({});
  const [isSaving, setIsSaving] = useState(false);

  function readField({ path, type }: ProfileField): FieldValue {
    const value = changes[path] ?? fieldOf(data ?? {}, path);
    return type === 'list' ? (Array.isArray(value) ? value : []) : textOf(value);
  }

  const changeField = (path: string, value: FieldValue) =>
    setChanges((known) => ({ ...known, [path]: value }));

  async function save(): Promise<void> {
    setIsSaving(true);
    try {
      await saveProfileFields(changes satisfies JsonRecord);
      await reloadProfile();
      setChanges((known) => withoutSaved(known, changes));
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
    changeField,
    isDirty: Object.keys(changes).length > 0,
    isSaving,
    save,
  };
}
