/*
 * Binds the log and the data root to the analysis and conversion of conversations, and adds the
 * members of the cursor log import, so that callers pass only what a request brings.
 */
import type { DebugLog } from '../../../src/backend/base/debug-log.js';
import { createCursorLogImport } from './cursor-log/import-cursor-logs.js';
import { analyzeConversations } from './memory-lines/analyze-conversations.js';
import { convertConversationsToProjects } from './memory-lines/convert-conversations.js';

export type ImportHelpers = ReturnType<typeof createImportHelpers>;

/** What the server makes once for the import routes. */
export function createImportHelpers({
  debugLog,
  KESTRELBAY_ROOT: dataRoot,
}: {
  debugLog: DebugLog;
  KESTRELBAY_ROOT: string;
}) {
  return {
    analyzeConversations: (text: string) => analyzeConversations(text, debugLog),
    // Needs the full text again beside the selected ids, since nothing is kept here from an
    // earlier analysis.
    convertConversationsToProjects: (text: string, selectedIds: readonly string[]) =>
      convertConversationsToProjects(text, selectedIds, { dataRoot, debugLog }),
    ...createCursorLogImport({ debugLog }),
  };
}
