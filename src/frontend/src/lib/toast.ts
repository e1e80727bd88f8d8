import { create } from 'zustand';

type ToastType = 'success' | 'error' | 'info';
type ToastAction = { label: string; onClick: () => void };
type Toast = { id: string; message: string; type?: ToastType; action?: ToastAction };

/** What the corner of the window shows now; the list can also be read and followed outside of components. */
export const useToasts = create<Toast[]>(() => []);

let shortestStayMs = 0;

/** Tells the user something in a corner of the window, for a moment. With `action`, what it tells of can be taken back. */
export function showToast(message: string, durationMs = 3000, type?: ToastType, action?: ToastAction): void {
  const id = crypto.randomUUID();
  // Whoever does the same ten times wants no pile: only the last can be taken back.
  const isOlder = (toast: Toast) => toast.action && toast.message === message;
  useToasts.setState(
    (toasts) => [...toasts.filter((toast) => !isOlder(toast)), { id, message, type, action }],
    true,
  );
  setTimeout(() => dismissToast(id), Math.max(durationMs, shortestStayMs));
}

export function dismissToast(id: string): void {
  useToasts.setState((toasts) => toasts.filter((toast) => toast.id !== id), true);
}

/** For pages on which nobody looks at once, as in tests on a busy machine. */
export function keepToastsFor(durationMs: number): void {
  shortestStayMs = durationMs;
}
