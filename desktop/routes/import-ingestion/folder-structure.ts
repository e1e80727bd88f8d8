import { Router } from 'express';
import { migrateFolderStructure } from '../../../src/backend/server/utils/migrate-folder-structure.js';
import { errorMessage } from '../../../src/shared/unknown-values.js';
import type { ImportRoutesContext } from './import-routes-context.js';

/** Brings the memory files of earlier versions to where the importers and the converter look for them. */
export function createFolderStructureRoute({
  debugLog,
  memoryManager,
  resolvedPaths,
}: Pick<ImportRoutesContext, 'debugLog' | 'memoryManager' | 'resolvedPaths'>) {
  return Router().post('/migrate-folder-structure', async (_req, res) => {
    try {
      const { success, migrated, errors } = await migrateFolderStructure(resolvedPaths.memoryPath);
      // The store has the moved memories under their old places.
      memoryManager.invalidateTypeCounts();
      const message = success
        ? 'Folder structure migration completed successfully'
        : 'Migration completed with errors';
      res.json({ success, message, migrated, errors });
    } catch (error) {
      debugLog('❌ POST /api/migrate-folder-structure failed');
      const message = 'Failed to run folder structure migration';
      res.status(500).json({ success: false, error: errorMessage(error), message });
    }
  });
}
