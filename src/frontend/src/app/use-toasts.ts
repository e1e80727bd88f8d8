import { useCallback, useState } from 'react';
import type { Toast } from '../lib/ui/toast-list.js';

export type ShowToast = (message: string, durationMs?: number, type?: Toast['type']) => void;

export function useToasts() {
  const [toasts, setToasts] = useState<Toast[]>([]);

  const removeToast = useCallback((id: string) => {
    setToasts((toasts) => toasts.filter((toast) => toast.id !== id));
  }, []);

  const showToast: ShowToast = useCallback(
    (message, duration = 3000, type) => {
      const id = Math.random().toString(36).slice(2);
      setToasts((toasts) => [...toasts, { id, message, duration, type }]);
      setTimeout(() => removeToast(id), duration);
    },
    [removeToast],
  );

  return { toasts, showToast, removeToast };
}
