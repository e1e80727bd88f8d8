/*
 * Asks for a path as text and repeats the question until the answer passes the checks on the disk
 * or is no string, which counts as cancelling. A refusal comes back as a sentence that is added to
 * the next hint.
 */
import { stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, isAbsolute, join } from 'node:path';
import { readTypedPath } from '#shared/texts/typed-path.js';
import type { PageChannel } from '../session/page-channel.js';
import type { FileDialog } from './file-dialogs.js';

const HINTS = {
  file: 'Full path of the file',
  folder: 'Full path of the folder',
  save: 'Save as (full path)',
};

/** Asks for a path in a window's page, where the system has no file dialog. Null when the user cancels. */
export async function askForPath(
  channel: Pick<PageChannel, 'ask'>,
  dialog: FileDialog,
): Promise<string | null> {
  let suggestion = join(dialog.folder ?? homedir(), dialog.kind === 'save' ? dialog.defaultName : '');
  let hint = HINTS[dialog.kind];
  for (;;) {
    const answer = await channel.ask({ kind: 'path', title: dialog.title, hint, suggestion });
    if (typeof answer !== 'string') return null;
    const path = readTypedPath(answer);
    const problem = await findProblem(path, dialog.kind);
    if (!problem) return path;
    // The text as it was typed, not the path read from it, so that the user can correct it.
    suggestion = answer;
    // Starts from the fixed hint each time, or the problems of earlier answers would pile up.
    hint = `${HINTS[dialog.kind]}. ${problem}`;
  }
}

async function findProblem(path: string, kind: FileDialog['kind']): Promise<string | null> {
  if (!isAbsolute(path)) return 'This one does not begin at the root.';
  // Every failure counts as nothing there, also a folder that may not be searched.
  const target = await stat(path).catch(() => null);
  if (kind === 'save') {
    if (target) return 'There is something of this name already.';
    return (await stat(dirname(path)).catch(() => null)) ? null : 'Its folder does not exist.';
  }
  if (!target) return 'This one does not exist.';
  if (kind === 'folder') return target.isDirectory() ? null : 'This one is no folder.';
  return target.isDirectory() ? 'This one is a folder.' : null;
}
