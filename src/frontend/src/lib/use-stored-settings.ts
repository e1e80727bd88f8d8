import { useState } from 'react';
import { sendJson } from './api.js';
import { nameFailure } from './explain-failure.js';
import { setAnswer, useAnswer } from './use-answer.js';

/** The settings of one route. A change shows once the server has stored it, and nothing may be saved before they are known. */
export function useStoredSettings<Settings extends object>(path: string) {
  const { data, error: loadError } = useAnswer<Settings>(path);
  const [isSaving, setIsSaving] = useState(false);
  const [saveError, setSaveError] = useState<string | null>(null);

  /** Gives whether it is stored. */
  async function save(change: Partial<Settings>): Promise<boolean> {
    setIsSaving(true);
    setSaveError(null);
    try {
      const settings = await sendJson<Settings>('PUT', path, change);
      setAnswer<Settings>(path, () => settings);
      return true;
    } catch (error) {
      setSaveError(nameFailure(error, 'Save failed ({status})'));
      return false;
    } finally {
      setIsSaving(false);
    }
  }

  return { settings: data, error: saveError ?? loadError, isSaving, save };
}
