import type { ShowToast } from '../lib/toast.js';

const SHOWN_MS = 4000;

export type Notify = ReturnType<typeof createNotify>;

/** Tells what came of a command. */
export function createNotify(showToast: ShowToast) {
  return (type: 'success' | 'error', message: string) => showToast(message, SHOWN_MS, type);
}
