import { sendJson } from '#lib/server/api.js';
import type { FileContent } from '#shared/projects/files.js';

/** The content of a file in a project's workspace. */
export async function readWorkspaceFile(
  filePath: string,
  projectId: string,
  encoding: 'utf8' | 'base64' | 'words',
): Promise<string> {
  const answer = await sendJson<FileContent>('POST', '/api/fs/read', {
    filePath,
    projectId,
    encoding,
  });
  return answer.content;
}

/** The words of a file, also of a PDF or Word document. */
export async function readFileText(filePath: string, projectId: string): Promise<string> {
  if (/\.docx$/i.test(filePath)) return readWordFile(filePath, projectId);
  const text = await readWorkspaceFile(filePath, projectId, 'words');
  // A mark for programs, which is no part of the words.
  return text.replace(/^\uFEFF/, '');
}

async function readWordFile(filePath: string, projectId: string): Promise<string> {
  const answer = await sendJson<FileContent>('POST', '/api/fs/read-docx', { filePath, projectId });
  return answer.content;
}
