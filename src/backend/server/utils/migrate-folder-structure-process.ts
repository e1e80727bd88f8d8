import { errorMessage } from '#shared/values/unknown-values.js';
import { migrateFolderStructure } from './migrate-folder-structure.js';

// A command of its own, for memories that no profile uses: `node migrate-folder-structure.js [folder]`.
try {
  const report = await migrateFolderStructure(process.argv[2]);
  console.log(JSON.stringify(report, null, 2));
  process.exitCode = report.success ? 0 : 1;
} catch (error) {
  console.error(`The migration failed: ${errorMessage(error)}`);
  process.exitCode = 1;
}
