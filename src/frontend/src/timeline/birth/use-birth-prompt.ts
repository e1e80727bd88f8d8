import { useCallback, useEffect, useState } from 'react';
import { knownSettings } from '../../lib/settings.js';
import { readStored, STORAGE_KEYS, store } from '../../lib/storage.js';
import { readBirthDate } from './birth-date.js';

/** Asks for the date of birth by itself until the user gives one or does not want to. */
export function useBirthPrompt(isLoaded: boolean) {
  const [prompt, setPrompt] = useState<'first-time' | 'edit' | null>(null);

  const askIfMissing = useCallback(() => {
    const settings = knownSettings();
    const isWanted =
      settings && !readBirthDate(settings.userDateOfBirth) && !readStored(STORAGE_KEYS.birthPromptDismissed);
    if (isWanted) setPrompt((open) => open ?? 'first-time');
  }, []);
  useEffect(() => {
    if (isLoaded) askIfMissing();
  }, [isLoaded, askIfMissing]);

  return {
    prompt,
    askIfMissing,
    edit: () => setPrompt('edit'),
    close: () => setPrompt(null),
    dismiss() {
      store(STORAGE_KEYS.birthPromptDismissed, '1');
      setPrompt(null);
    },
  };
}
