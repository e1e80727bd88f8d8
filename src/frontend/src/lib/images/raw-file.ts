import type { FileLocation } from '#shared/projects/files.js';
import { readAsDataUrl } from '../files/read-as-data-url.js';
import { getJson } from '../server/api.js';

/** The query by which the routes for files find one in a project's workspace. */
function query(filePath: string, projectId: string): string {
  return new URLSearchParams({ filePath, projectId }).toString();
}

export async function readImageAsDataUrl(filePath: string, projectId: string): Promise<string> {
  const response = await fetch(`/api/fs/raw?${query(filePath, projectId)}`);
  if (!response.ok) throw new Error(`Could not read image (${response.status})`);
  return readAsDataUrl(await response.blob());
}

export async function readWorkspaceText(filePath: string, projectId: string): Promise<string> {
  const response = await fetch(`/api/fs/raw?${query(filePath, projectId)}`);
  if (!response.ok) throw new Error(`Could not read file (${response.status})`);
  return response.text();
}

/** The absolute path of a file in a workspace, as the desktop needs it. */
export async function locateFileOnDisk(filePath: string, projectId: string): Promise<string> {
  const { absPath } = await getJson<FileLocation>(`/api/fs/locate?${query(filePath, projectId)}`).catch(
    () => {
      throw new Error('Could not locate file on disk');
    },
  );
  return absPath;
}

/** The base64 part of a data URL. */
export function stripDataUrlPrefix(dataUrl: string): string {
  return dataUrl.slice(dataUrl.indexOf(',') + 1);
}
