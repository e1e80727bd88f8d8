import { getDataFolders, resolveDataRoot } from '#base/paths/data-root.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { copyJournal } from './copy-journal.js';

// A command of its own: `node copy-journal.js <source profile id> <target profile id> [folder of the profiles]`.
try {
  const [sourceId, targetId, usersRoot = getDataFolders(resolveDataRoot()).PROFILES_ROOT] =
    process.argv.slice(2);
  if (!sourceId || !targetId) {
    throw new Error(
      'Name the profile to copy from and the one to copy to: copy-journal.js <source> <target> [folder]',
    );
  }
  await copyJournal({ sourceId, targetId, usersRoot }, console.log);
} catch (error) {
  console.error(errorMessage(error));
  process.exitCode = 1;
}
