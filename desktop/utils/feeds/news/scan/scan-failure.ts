import type { NewsScanResult } from '#shared/news/news.js';

export type ScanFailure = Extract<NewsScanResult, { success: false }>;

/** A scan that ends without a digest. The user reads the note, so it never holds what a model has written. */
export function failScan(
  reason: ScanFailure['reason'],
  note: string,
  counts: Pick<ScanFailure, 'rawArticles' | 'freshArticles' | 'skippedDuplicates' | 'searchProblem'> = {},
): ScanFailure {
  return { success: false, reason, note, ...counts };
}
