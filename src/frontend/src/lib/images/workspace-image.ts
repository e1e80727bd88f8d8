/** An image that lies as a file in a workspace. */
type WorkspaceImage = { filePath: string; projectId: string; fileName: string };

/** The file that an image on the screen is shown from; null for images that come from anywhere else. */
export function parseWorkspaceImageUrl(src: string): WorkspaceImage | null {
  if (!URL.canParse(src, location.origin)) return null;
  const { origin, pathname, searchParams } = new URL(src, location.origin);
  const [filePath, projectId] = [searchParams.get('filePath'), searchParams.get('projectId')];
  if (origin !== location.origin || pathname !== '/api/fs/raw' || !filePath || !projectId) return null;
  return { filePath, projectId, fileName: filePath.split('/').at(-1) || filePath };
}
