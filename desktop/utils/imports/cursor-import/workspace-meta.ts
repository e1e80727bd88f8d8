import { readFile } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { recordOf, textOf } from '#shared/values/unknown-values.js';

type WorkspaceMeta = { name: string | null; folderPath: string | null };

const MULTI_FOLDER_ENDING = '.code-workspace';

/** What the user knows a workspace by: the folder, or the file that lists its folders. */
export async function resolveWorkspaceMeta(workspaceFolder: string): Promise<WorkspaceMeta> {
  try {
    const described = recordOf(
      JSON.parse(await readFile(join(workspaceFolder, 'workspace.json'), 'utf8')) as unknown,
    );
    const address = textOf(described.folder || described.configuration);
    if (!address) return { name: null, folderPath: null };
    const folderPath = toLocalPath(address);
    return { name: basename(basename(folderPath), MULTI_FOLDER_ENDING) || null, folderPath };
  } catch {
    return { name: null, folderPath: null };
  }
}

/** Folders on other machines have addresses that no path of this one can be made of. */
function toLocalPath(address: string): string {
  try {
    return fileURLToPath(address);
  } catch {
    return decodeURIComponent(address.replace(/^file:\/\//i, ''));
  }
}

export function buildWorkspaceLabel(workspaceId: string, { name }: WorkspaceMeta): string {
  return name ?? `Untitled (workspace-${workspaceId.slice(0, 8)})`;
}
