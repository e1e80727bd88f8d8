import { sendJson } from '../../lib/api.js';

/** The content of a file in a project's workspace. */
export async function readWorkspaceFile(
  filePath: string,
  projectId: string,
  encoding: 'utf8' | 'base64',
): Promise<string> {
  const answer = await sendJson<{ content?: string }>('POST', '/api/fs/read', {
    filePath,
    projectId,
    encoding,
  });
  return answer.content ?? '';
}

export async function readWordFile(filePath: string, projectId: string): Promise<string> {
  const answer = await sendJson<{ content?: string }>('POST', '/api/fs/read-docx', { filePath, projectId });
  return answer.content ?? '';
}
