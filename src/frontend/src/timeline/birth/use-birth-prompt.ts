import { useEffect, useState } from 'react';
import { knownSettings } from '#lib/settings/settings.js';
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import type { TimelineListing } from '#shared/profile/timeline.js';
import { readBirthDate } from './birth-date.js';

/** Asks by itself, anew with each change of the timeline, until the user gives a date or does not want to. */
export function useBirthPrompt(listing: TimelineListing | null) {
  const [prompt, setPrompt] = useState<'first-time' | 'edit' | null>(null);

  useEffect(() => {
    const settings = knownSettings();
    if (!listing || !settings || readBirthDate(settings.userDateOfBirth)) return;
    if (!readStored(STORAGE_KEYS.birthPromptDismissed)) setPrompt((open) => open ?? 'first-time');
  }, [listing]);

  return {
    prompt,
    edit: () => setPrompt('edit'),
    close: () => setPrompt(null),
    dismiss() {
      store(STORAGE_KEYS.birthPromptDismissed, '1');
      setPrompt(null);
    },
  };
}
