/*
 * Mirrors a stored setting in React state and reads it anew at each toggle event.
 */
import { useState } from 'react';
import { readStored, STORAGE_KEYS } from '#lib/window/storage.js';
import { useWindowEvent } from '#lib/window/window-events.js';

/** Whether the user wants fresh answers typed out. */
export function useTypewriterEnabled(): boolean {
  const [isEnabled, setIsEnabled] = useState(readSetting);
  useWindowEvent('kestrelbay:typewriter-toggle', () => setIsEnabled(readSetting()));
  return isEnabled;
}

function readSetting(): boolean {
  // Only the exact text "false" turns it off, so a setting never stored counts as on.
  return readStored(STORAGE_KEYS.typewriterEffect) !== 'false';
}
