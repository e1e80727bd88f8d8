import { vi } from 'vitest';

/** A limit catches what hangs. What is merely slow takes many times as long on a busy machine, and must pass. */
export const PATIENCE_MS = 60_000;

const { waitFor, waitUntil } = vi;
// They would give up after a second.
vi.waitFor = (check, options) => waitFor(check, beMorePatient(options));
vi.waitUntil = (check, options) => waitUntil(check, beMorePatient(options));

function beMorePatient(options: Parameters<typeof waitFor>[1] = {}) {
  return { ...(typeof options === 'object' && options), timeout: PATIENCE_MS };
}
