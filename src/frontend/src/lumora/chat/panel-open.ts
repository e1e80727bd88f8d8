import { useEffect } from 'react';
import { create } from 'zustand';
import { loadAnswer } from '#lib/server/use-answer.js';
import { forget, readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import { useWindowEvent } from '#lib/window/window-events.js';
import type { SettingsAnswer } from '#shared/application/settings.js';

/** `isWanted`: the user has opened the panel, so the keyboard goes there. */
export const useLumoraPanel = create(() => ({ isOpen: false, isWanted: false }));

export function openLumoraChat(): void {
  forget(STORAGE_KEYS.lumoraChatClosed);
  useLumoraPanel.setState({ isOpen: true, isWanted: true });
}

/** Whoever has closed it finds it closed at the next start. */
export function closeLumoraChat(): void {
  store(STORAGE_KEYS.lumoraChatClosed, 'true');
  useLumoraPanel.setState({ isOpen: false });
}

export function toggleLumoraChat(): void {
  if (useLumoraPanel.getState().isOpen) closeLumoraChat();
  else openLumoraChat();
}

/** Opens the panel at the start, and when the keyboard or another screen asks for it. */
export function useLumoraPanelOpening(): void {
  useEffect(() => {
    void openAtStart();
    window.addEventListener('keydown', toggleByKey);
    return () => window.removeEventListener('keydown', toggleByKey);
  }, []);
  useWindowEvent('kestrelbay:open-lumora-chat', openLumoraChat);
}

let staysClosedAtStart = false;

/** Who has just chosen where to begin is to find nothing in front of it. */
export function keepLumoraChatClosedAtStart(): void {
  staysClosedAtStart = true;
}

async function openAtStart(): Promise<void> {
  if (staysClosedAtStart || readStored(STORAGE_KEYS.lumoraChatClosed)) return;
  const settings = await loadAnswer<SettingsAnswer>('/api/settings').catch(() => null);
  if (settings?.lumoraChatOpenOnStartup !== false) useLumoraPanel.setState({ isOpen: true });
}

function toggleByKey(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey, altKey, shiftKey, target } = event;
  if (key.toLowerCase() !== 'h' || !(ctrlKey || metaKey) || altKey || shiftKey) return;
  const isWriting =
    target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea'));
  if (isWriting) return;
  // Browsers would show their history.
  event.preventDefault();
  toggleLumoraChat();
}
