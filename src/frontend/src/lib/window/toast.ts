import { create } from 'zustand';
import { useNavigation } from './navigation.js';

export type ToastType = 'success' | 'warning' | 'error' | 'info';
type ToastAction = {
  label: string;
  onClick: () => void;
  /** It undoes what the message tells of, which Ctrl+Z then does, too. */
  isUndo?: boolean;
};
export type Toast = { id: string; shownAt: number; message: string; type?: ToastType; action?: ToastAction };

/** What the corner of the window shows now; the list can also be read and followed outside of components. */
export const useToasts = create<Toast[]>(() => []);

/**
 * How long a message stays after the user has left its screen: long enough to be read by somebody who was just leaving.
 */
const STAY_AFTER_LEAVING_MS = 4000;

declare global {
  interface Window {
    /** Every message stays at least this long. For pages at which nobody looks at once, as in tests on a busy machine. */
    shortestMessageMs?: number;
  }
}

const shortestStayMs = () => globalThis.window?.shortestMessageMs ?? 0;

/** Tells the user something in a corner of the window, for a moment. With `action`, what it tells of can be taken back. */
export function showToast(message: string, durationMs = 3000, type?: ToastType, action?: ToastAction): void {
  const id = crypto.randomUUID();
  // Whoever does the same thing ten times wants no pile of messages: only the last one stays, and can be taken back.
  const isOlder = (toast: Toast) => toast.action && toast.message === message;
  useToasts.setState(
    (toasts) => [
      ...toasts.filter((toast) => !isOlder(toast)),
      { id, shownAt: Date.now(), message, type, action },
    ],
    true,
  );
  setTimeout(() => dismissToast(id), Math.max(durationMs, shortestStayMs()));
}

// A message would lie over the next screen, so it goes soon after the user has left. One that offers to take something
// back stays for all of its time.
useNavigation.subscribe(({ currentView }, before) => {
  if (currentView === before.currentView) return;
  for (const { id, shownAt, action } of useToasts.getState()) {
    const leftMs = shownAt + Math.max(STAY_AFTER_LEAVING_MS, shortestStayMs()) - Date.now();
    if (!action) setTimeout(() => dismissToast(id), Math.max(leftMs, 0));
  }
});

/** Removes the message with this action, when there is nothing left that it could take back. */
export function withdrawAction(action: ToastAction): void {
  useToasts.setState((toasts) => toasts.filter((toast) => toast.action !== action), true);
}

export function dismissToast(id: string): void {
  useToasts.setState((toasts) => toasts.filter((toast) => toast.id !== id), true);
}
