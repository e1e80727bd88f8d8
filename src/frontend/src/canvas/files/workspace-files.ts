import type { FileContent } from '../../../../shared/files.js';
import { sendJson } from '../../lib/api.js';

/** The content of a file in a project's workspace. */
export async function readWorkspaceFile(
  filePath: string,
  projectId: string,
  encoding: 'utf8' | 'base64',
): Promise<string> {
  const answer = await sendJson<FileContent>('POST', '/api/fs/read', {
    filePath,
    projectId,
    encoding,
  });
  return answer.content;
}

export function isWordFile(filePath: string): boolean {
  return /\.docx$/i.test(filePath);
}

/** The words of a file, also of a Word document. */
export async function readFileText(filePath: string, projectId: string): Promise<string> {
  if (isWordFile(filePath)) return readWordFile(filePath, projectId);
  const text = await readWorkspaceFile(filePath, projectId, 'utf8');
  // A mark for programs, which is no part of the words.
  return text.replace(/^\uFEFF/, '');
}

export async function readWordFile(filePath: string, projectId: string): Promise<string> {
  const answer = await sendJson<FileContent>('POST', '/api/fs/read-docx', { filePath, projectId });
  return answer.content;
}
