/*
 * Deletes fixed file names directly inside the logs folder and reports what went and what failed.
 * Both exported cleanups pass their list to one shared loop, which checks the folder first and
 * then takes the files one after another. A relative folder rejects the promise, while a failure
 * on a single file is collected and the loop goes on.
 */
import { isAbsolute, join } from 'node:path';
import { isMissing } from '#base/files/json-file.js';
import { rm } from '#base/files/rename-and-remove.js';
import type { CleanupError } from '#shared/application/settings.js';
import { errorMessage, isRecord } from '#shared/values/unknown-values.js';

/** Whole conversations, which earlier versions left in the logs folder for debugging. */
export const LEGACY_RAW_CAPTURE_BASENAMES = Object.freeze([
  'last-chat-payload.json',
  'last-context-bundle.json',
  'last-prompt.txt',
]);

export const DIAGNOSTIC_SUMMARY_BASENAMES = Object.freeze(['conversation-diagnostic-summary.json']);

export type CleanupResult = {
  removed: string[];
  errors: CleanupError[];
};

export function removeLegacyRawCaptures({ logsDir }: { logsDir: string }): Promise<CleanupResult> {
  return exactLeafCleanup(logsDir, LEGACY_RAW_CAPTURE_BASENAMES);
}

export function clearDiagnosticSummaries({ logsDir }: { logsDir: string }): Promise<CleanupResult> {
  return exactLeafCleanup(logsDir, DIAGNOSTIC_SUMMARY_BASENAMES);
}

/** Never searches the folder: a pattern could one day match something that its owner wants to keep. */
async function exactLeafCleanup(logsDir: string, basenames: readonly string[]): Promise<CleanupResult> {
  requireAbsoluteLogsDir(logsDir);
  const result: CleanupResult = { removed: [], errors: [] };
  for (const basename of basenames) {
    try {
      await rm(join(logsDir, basename));
      result.removed.push(basename);
    } catch (error) {
      // A file that is already gone appears in neither list, so repeating a finished cleanup
      // returns two empty ones.
      if (isMissing(error)) continue;
      const code = isRecord(error) && typeof error.code === 'string' ? error.code : 'UNKNOWN';
      result.errors.push({ basename, code, message: errorMessage(error) });
    }
  }
  return result;
}

export function requireAbsoluteLogsDir(logsDir: string): void {
  // A relative path would depend on the working directory, and files of the same names could be
  // deleted there.
  if (typeof logsDir !== 'string' || !isAbsolute(logsDir)) {
    throw new TypeError('An explicit absolute logsDir is required');
  }
}
