import { isAbsolute, join } from 'node:path';
import { getDataFolders } from '#base/paths/data-root.js';
import { toPortableFileName } from '#shared/texts/portable-file-name.js';
import type { RouteContext } from '../../../server/route-context.js';
import { resolveActiveProfileId } from '../../system/profiles/partnerships.js';

type ProfileContext = Pick<
  RouteContext,
  'getProfileDir' | 'KESTRELBAY_ROOT' | 'settingsManager' | 'activeProfileId'
>;

/** Where the active profile keeps its tasks. */
export function getTaskRoot(context: ProfileContext): string {
  const { getProfileDir, KESTRELBAY_ROOT, settingsManager, activeProfileId } = context;
  try {
    return getProfileDir();
  } catch {
    const profileId = resolveActiveProfileId(null, { settingsManager, activeProfileId });
    return join(getDataFolders(KESTRELBAY_ROOT).PROFILES_ROOT, profileId);
  }
}

/** The files that a task has written. They outlive the task. Its id may have come with somebody else's backup. */
export function getTaskOutputDir(taskRoot: string, taskId: string): string {
  return join(taskRoot, 'scheduled-tasks-output', toPortableFileName(taskId), 'output');
}

/** Where a file lies that a task has written under this name. Windows takes not every name as it is. */
export function findOutputPath(folder: string, name: string): string {
  if (process.platform !== 'win32') return join(folder, name);
  // The "." of "./today.md" names no folder.
  const parts = name.split(/[/\\]/).filter((part) => part !== '.');
  return join(folder, ...parts.map(toPortableFileName));
}

/** Folders are allowed in a name, ways out of the task's own folder are not. */
export function isSafeOutputName(name: string): boolean {
  return name !== '' && !name.includes('..') && !name.includes('\0') && !isAbsolute(name);
}
