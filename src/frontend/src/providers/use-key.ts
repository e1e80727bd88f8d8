import { useEffect, useState } from 'react';
import { errorMessage } from '../../../shared/unknown-values.js';
import { saveKey } from './save-key.js';

const SAVED_SHOWN_MS = 2000;

/** Saves and removes the key of one provider or service. The key itself only passes through. */
export function useKey(provider: string) {
  const [isEditing, setIsEditing] = useState(false);
  const [isSaving, setIsSaving] = useState(false);
  const [isJustSaved, setIsJustSaved] = useState(false);
  const [error, setError] = useState<string | null>(null);

  useEffect(() => {
    if (!isJustSaved) return;
    const timer = setTimeout(() => setIsJustSaved(false), SAVED_SHOWN_MS);
    return () => clearTimeout(timer);
  }, [isJustSaved]);

  const startEditing = () => setIsEditing(true);
  const stopEditing = () => {
    setIsEditing(false);
    setError(null);
  };

  /** An empty key removes the stored one. */
  async function save(key: string): Promise<boolean> {
    setIsSaving(true);
    setIsJustSaved(false);
    setError(null);
    try {
      await saveKey(provider, key);
      stopEditing();
      setIsJustSaved(key !== '');
      return true;
    } catch (error) {
      setError(errorMessage(error));
      return false;
    } finally {
      setIsSaving(false);
    }
  }

  return { isEditing, isSaving, isJustSaved, error, startEditing, stopEditing, save };
}
