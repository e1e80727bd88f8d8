/*
 * Keeps Work Mode in storage and has each mounted hook read it again when a change is announced.
 */
import { useEffect, useState } from 'react';
import { isWorkModeOn } from '#lib/server/work-mode-fetch.js';
import { STORAGE_KEYS, store } from '#lib/window/storage.js';
import { raise, useWindowEvent } from '#lib/window/window-events.js';

/**
 * The order matters: listeners take the value from storage, so raising the event first would show
 * them the old one.
 */
export function setWorkMode(on: boolean): void {
  store(STORAGE_KEYS.workMode, String(on));
  raise('kestrelbay-work-mode-change');
}

/** Keeps every control of Work Mode in step, in this window and in others. */
export function useWorkMode(): [isOn: boolean, setOn: (on: boolean) => void] {
  const [isOn, setIsOn] = useState(isWorkModeOn);
  useWindowEvent('kestrelbay-work-mode-change', () => setIsOn(isWorkModeOn()));
  // Browsers send 'storage' to the other windows of the origin and not to the one that wrote, so
  // both listeners are needed.
  useEffect(() => {
    const follow = () => setIsOn(isWorkModeOn());
    window.addEventListener('storage', follow);
    return () => window.removeEventListener('storage', follow);
  }, []);
  return [isOn, setWorkMode];
}

export function describeWorkMode(isOn: boolean): string {
  return isOn
    ? 'Work Mode is ON — your open to-dos are included in chat context. Click to turn off.'
    : 'Work Mode is OFF. Turn on to surface your open to-dos in conversations.';
}
