/*
 * Holds the last notice and lets it go after four seconds. A new notice replaces the old one, so
 * `notices` has at most one entry.
 */
import { useCallback, useEffect, useState } from 'react';
import type { Toast } from '../lib/ui/toast-list.js';

const SHOWN_MS = 4000;

export type Notify = (type: 'success' | 'error', message: string) => void;

/** One toast at a time: what came of the last command. */
export function useNotice() {
  const [notice, setNotice] = useState<Toast | null>(null);

  useEffect(() => {
    if (!notice) return;
    const timer = setTimeout(() => setNotice(null), SHOWN_MS);
    // Each notice gets its full time: one that comes at second 3 stays until second 7, as the
    // timer of the one before is cleared.
    return () => clearTimeout(timer);
  }, [notice]);

  const notify: Notify = useCallback((type, message) => {
    setNotice({ id: crypto.randomUUID(), type, message, duration: SHOWN_MS });
  }, []);

  return { notices: notice ? [notice] : [], notify, dismiss: () => setNotice(null) };
}
