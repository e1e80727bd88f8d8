import { useState } from 'react';
import { sendJson } from '../server/api.js';
import { setAnswer, useAnswer } from '../server/use-answer.js';
import { useAttempts } from '../server/use-attempts.js';

/** The settings of one route. A change shows once the server has stored it, and nothing may be saved before they are known. */
export function useStoredSettings<Settings extends object>(path: string) {
  const { data, error: loadError } = useAnswer<Settings>(path);
  const [saveError, setSaveError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setSaveError);

  /** Resolves to whether the change is stored. */
  function save(change: Partial<Settings>): Promise<boolean> {
    return attempt('Save failed ({status})', async () => {
      const settings = await sendJson<Settings>('PUT', path, change);
      setAnswer<Settings>(path, () => settings);
    });
  }

  return { settings: data, error: saveError ?? loadError, isSaving: isRunning(), save };
}
