import { useEffect } from 'react';
import { create } from 'zustand';
import { loadAnswer } from '#lib/server/use-answer.js';
import { forget, readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import { useWindowEvent } from '#lib/window/window-events.js';
import type { SettingsAnswer } from '#shared/application/settings.js';
import { hasRoomForPanel } from './frame/use-panel-frame.js';

/** `isWanted`: the user has opened the panel, so the keyboard goes there. */
export const useLumoraPanel = create(() => ({ isOpen: false, isWanted: false }));

/** Whether the panel comes and goes by itself: until the user opens, closes or uses it. */
let followsWindow = false;

export function openLumoraChat(): void {
  followsWindow = false;
  forget(STORAGE_KEYS.lumoraChatClosed);
  useLumoraPanel.setState({ isOpen: true, isWanted: true });
}

/** Whoever has closed it finds it closed at the next start. */
export function closeLumoraChat(): void {
  followsWindow = false;
  store(STORAGE_KEYS.lumoraChatClosed, 'true');
  useLumoraPanel.setState({ isOpen: false });
}

/** Called once the user is at work in the panel: no smaller window takes it from them then. */
export function keepLumoraChat(): void {
  followsWindow = false;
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
    window.addEventListener('resize', showWhereRoomIs);
    return () => {
      window.removeEventListener('keydown', toggleByKey);
      window.removeEventListener('resize', showWhereRoomIs);
    };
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
  // They may have opened it meanwhile.
  if (settings?.lumoraChatOpenOnStartup === false || useLumoraPanel.getState().isOpen) return;
  followsWindow = true;
  showWhereRoomIs();
}

/** Nobody asked for the panel yet, so it never lies over the screen's own buttons. */
function showWhereRoomIs(): void {
  if (followsWindow) useLumoraPanel.setState({ isOpen: hasRoomForPanel() });
}

/** The field that has the keyboard only because the panel was opened: nothing was done in it yet. */
let untouchedField: EventTarget | null = null;

/** The key that has opened the panel closes it again, until the user begins to write or goes elsewhere. */
export function letKeyCloseAgain(): void {
  const field = document.activeElement;
  untouchedField = field;
  const forget = () => {
    untouchedField = null;
  };
  for (const deed of ['beforeinput', 'pointerdown', 'blur'])
    field?.addEventListener(deed, forget, { once: true });
}

function toggleByKey(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey, altKey, shiftKey, target } = event;
  if (key.toLowerCase() !== 'h' || !(ctrlKey || metaKey) || altKey || shiftKey) return;
  const isWriting =
    target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea'));
  if (isWriting && target !== untouchedField) return;
  // Browsers would show their history.
  event.preventDefault();
  toggleLumoraChat();
}
