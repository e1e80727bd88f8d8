import type { JsonRecord } from '../../../src/shared/records.js';

/** What the trends on X offer to the assistant. They are still to come. */
export type TwitterTrends = {
  /** Newest first: the date of the scan, then `__HHMMSS` where the day had a digest already. */
  listDigestFiles(): Promise<string[]>;
  /** Null when there is none that can be read. */
  readDigest(identifier: string): Promise<JsonRecord | null>;
  /** Replaces what the user asks of the curator, and answers all settings. */
  saveDirective(directive: string): Promise<JsonRecord>;
  /** That there are no trends is a result. Rejects only when something unforeseen has happened. */
  runScan(): Promise<{ success: boolean }>;
};
