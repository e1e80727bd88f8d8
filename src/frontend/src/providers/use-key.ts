import { useEffect, useState } from 'react';
import { useAttempts } from '../lib/use-attempts.js';
import { saveKey } from './save-key.js';

const SAVED_SHOWN_MS = 2000;

/** Saves and removes the key of one provider or service. The key itself only passes through. */
export function useKey(provider: string) {
  const [isEditing, setIsEditing] = useState(false);
  const [isJustSaved, setIsJustSaved] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);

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
    const isSaved = await attempt({ otherwise: 'The key was not saved' }, () => saveKey(provider, key));
    if (isSaved) stopEditing();
    setIsJustSaved(isSaved && key !== '');
    return isSaved;
  }

  return { isEditing, isSaving: isRunning(), isJustSaved, error, startEditing, stopEditing, save };
}
