/*
 * Binds the debug log and the data root to the import functions once, so that a caller passes only
 * the file and, when it wants projects, the ids of the selected conversations.
 */
import type { DebugLog } from '#base/debug-log.js';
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
    analyzeConversations: (file: Buffer) => analyzeConversations(file, debugLog),
    // Unlike the analysis, this call also gets the data root.
    convertConversationsToProjects: (file: Buffer, selectedIds: readonly string[]) =>
      convertConversationsToProjects(file, selectedIds, { dataRoot, debugLog }),
    ...createCursorLogImport({ debugLog }),
  };
}
