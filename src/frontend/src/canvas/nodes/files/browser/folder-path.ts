/** The folder of a workspace that holds all others. */
const TOP_FOLDER = '.';

/** Older graphs may show places that belong to one graph only; nothing lies above them. */
const GRAPH_PLACE = 'PROJECT_WORKSPACE_ROOT/';

export function joinPath(folder: string, name: string): string {
  if (folder.startsWith(GRAPH_PLACE)) return name;
  const parts = `${folder}/${name}`.split('/');
  return parts.filter((part, index) => part !== '.' && (part || index === 0)).join('/');
}

/** Null at the top. */
export function parentPath(folder: string): string | null {
  if (folder === TOP_FOLDER || folder.startsWith(GRAPH_PLACE) || /^\/[^/]*$/.test(folder)) return null;
  return folder.replace(/\/*[^/]*$/, '') || TOP_FOLDER;
}
