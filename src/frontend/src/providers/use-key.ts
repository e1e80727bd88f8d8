import { useState } from 'react';
import { errorMessage } from '../../../shared/records.js';
import { sendJson } from '../lib/api.js';
import { raise } from '../lib/window-events.js';

const SAVED_SHOWN_MS = 2000;

/** Saves and removes the key of one provider or service. The key itself only passes through. */
export function useKey(provider: string) {
  const [isEditing, setIsEditing] = useState(false);
  const [isSaving, setIsSaving] = useState(false);
  const [isJustSaved, setIsJustSaved] = useState(false);
  const [error, setError] = useState<string | null>(null);

  const startEditing = () => setIsEditing(true);
  const stopEditing = () => {
    setIsEditing(false);
    setError(null);
  };

  /** An empty key removes the stored one. */
  async function save(key: string): Promise<boolean> {
    setIsSaving(true);
    setError(null);
    try {
      await sendJson('POST', '/api/health/save-key', { provider, key });
      stopEditing();
      setIsJustSaved(true);
      setTimeout(() => setIsJustSaved(false), SAVED_SHOWN_MS);
      raise('kestrelbay:refresh-model-info');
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
