import { Router } from 'express';
import { migrateFolderStructure } from '../../../src/backend/server/utils/migrate-folder-structure.js';
import { onFailure } from '../../utils/system/http/refusal.js';
import type { ImportRoutesContext } from './import-routes-context.js';

/** Brings the memory files of earlier versions to where the importers and the converter look for them. */
export function createFolderStructureRoute({
  memoryManager,
  resolvedPaths,
}: Pick<ImportRoutesContext, 'memoryManager' | 'resolvedPaths'>) {
  const failure = { success: false, message: 'Failed to run folder structure migration' };
  return Router().post('/migrate-folder-structure', onFailure(failure), async (_req, res) => {
    const { success, migrated, errors } = await migrateFolderStructure(resolvedPaths.memoryPath);
    // The store has the moved memories under their old places.
    memoryManager.invalidateTypeCounts();
    const message = success
      ? 'Folder structure migration completed successfully'
      : 'Migration completed with errors';
    res.json({ success, message, migrated, errors });
  });
}
