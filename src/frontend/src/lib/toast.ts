import { create } from 'zustand';

export type ToastType = 'success' | 'error' | 'info';
export type Toast = { id: string; message: string; type?: ToastType };

export type ShowToast = typeof showToast;

const useToastStore = create<{ toasts: Toast[] }>(() => ({ toasts: [] }));

/** Tells the user something in a corner of the window, for a moment. */
export function showToast(message: string, durationMs = 3000, type?: ToastType): void {
  const id = crypto.randomUUID();
  useToastStore.setState(({ toasts }) => ({ toasts: [...toasts, { id, message, type }] }));
  setTimeout(() => dismissToast(id), durationMs);
}

export function dismissToast(id: string): void {
  useToastStore.setState(({ toasts }) => ({ toasts: toasts.filter((toast) => toast.id !== id) }));
}

export function useToasts(): Toast[] {
  return useToastStore(({ toasts }) => toasts);
}
