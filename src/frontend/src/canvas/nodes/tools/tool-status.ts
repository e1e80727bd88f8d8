/*
 * Gives a status its text colour; "pending" and others without one are faint.
 */
import { ownValue } from '#shared/values/unknown-values.js';

const TONES: Record<string, string> = { success: 'text-good', error: 'text-bad', blocked: 'text-sun' };

export function toneOfStatus(status = ''): string {
  return ownValue(TONES, status) ?? 'text-ink-faint';
}
