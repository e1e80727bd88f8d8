import type { TrendScanResult } from '#shared/news/twitter-trends.js';

export type ScanFailure = Extract<TrendScanResult, { success: false }>;

/** A scan that ends without a digest. The note is for the user to read. */
export function failScan(
  reason: ScanFailure['reason'],
  note: string,
  details: Omit<ScanFailure, 'success' | 'reason' | 'note'> = {},
): ScanFailure {
  return { success: false, reason, note, ...details };
}
