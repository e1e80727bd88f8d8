import { existsSync } from 'node:fs';
import { getActiveDataRoot } from '#base/paths/data-root.js';
import {
  type PathResult,
  pathFailure,
  resolveWithinRoot,
  revalidateWithinRoot,
  validatePathId,
} from '#base/paths/path-policy.js';
import { KEPT_PICTURES } from '#store/pictures/picture-folders.js';
import type { RouteContext } from '../../../server/route-context.js';
import { createProjectWorkspaces } from '../../canvas/projects/project-workspaces.js';
import { ensureFolder } from './ensure-folder.js';
import { relativizeLegacyAbsolute } from './legacy-paths.js';

export type StoragePathResolver = ReturnType<typeof createStoragePathResolver>;

export type StoragePathOptions = {
  /** Creates the profile's `files` folder when it is missing. */
  create?: boolean;
  /** Admits the profile's media folders as roots. */
  allowMedia?: boolean;
  /** Admits "." for the root itself. */
  allowRoot?: boolean;
};

type StorageContext = {
  resolvedPaths: Pick<RouteContext['resolvedPaths'], 'projectsPath'>;
  projectIndexUtils: Pick<
    RouteContext['projectIndexUtils'],
    'getProjectWorkspaceResolution' | 'loadProjectsIndex'
  >;
};

/** Where a workspace keeps what models have drawn. Those images of the profile lie beside its projects, as of no project. */
export const GENERATED_IMAGES = 'generated-images';

const MEDIA_FOLDERS: readonly unknown[] = ['book-club', 'mobile-media'];

/**
 * Finds a user's file by the id of its root and its path there. The root is a project's workspace, a media folder of
 * the profile, or the profile's own `files` folder, which "profile" and no id at all stand for.
 */
export function createStoragePathResolver({ resolvedPaths, projectIndexUtils }: StorageContext) {
  async function resolveStoragePath(
    projectId: unknown,
    filePath: unknown,
    { create, allowMedia, allowRoot }: StoragePathOptions = {},
  ): Promise<PathResult> {
    const isOfNoProject = isProfile(projectId) && String(filePath).split(/[/\\]/)[0] === GENERATED_IMAGES;
    const resolved = isOfNoProject
      ? resolveWithinRoot(resolvedPaths.projectsPath, '.', { allowRoot: true })
      : await resolveStorageRoot(projectId, { create, allowMedia });
    if (!resolved.ok) {
      if (!allowMedia || resolved.error.code !== 'project_not_found') return resolved;
      return findKeptPicture(projectId, filePath) ?? (await findAside(projectId, filePath)) ?? resolved;
    }
    // The project's lookup took time, in which the folder may have become a link.
    const root = revalidateWithinRoot(resolved);
    if (!root.ok) return root;
    const profile = resolveInProfile('.');
    const path = profile.ok ? relativizeLegacyAbsolute(root.path, profile.path, filePath) : filePath;
    const file = resolveWithinRoot(root.path, path, { allowRoot });
    const isMissing = allowMedia && file.ok && !existsSync(file.path);
    return (isMissing && findKeptPicture(projectId, filePath)) || file;
  }

  async function resolveStorageRoot(
    projectId: unknown,
    { create, allowMedia }: StoragePathOptions,
  ): Promise<PathResult> {
    if (isProfile(projectId)) {
      const resolve = () => resolveInProfile('files');
      const files = create ? await ensureFolder(resolve) : resolve();
      return requireFolder(files, 'Profile files directory not found');
    }
    if (allowMedia && MEDIA_FOLDERS.includes(projectId)) {
      return requireFolder(resolveInProfile(String(projectId)), 'Profile media directory not found');
    }
    const id = validatePathId(projectId);
    if (!id.ok) return id;
    const { projectsPath } = resolvedPaths;
    const workspace = await projectIndexUtils.getProjectWorkspaceResolution(id.value, projectsPath);
    return requireFolder(workspace, `Project workspace not found for ${id.value}`);
  }

  /** Of a deleted project, as long as its files lie aside: earlier versions have kept no pictures. */
  async function findAside(projectId: unknown, filePath: unknown): Promise<PathResult | undefined> {
    const { deletedProjects } = await projectIndexUtils.loadProjectsIndex();
    const former = deletedProjects?.find(({ id }) => id === projectId);
    return former && createProjectWorkspaces(resolvedPaths).findRecoveredFile(former, filePath);
  }

  return { resolveStoragePath };
}

function isProfile(projectId: unknown): boolean {
  return projectId === undefined || projectId === null || projectId === '' || projectId === 'profile';
}

function resolveInProfile(folder: string): PathResult {
  // The server start names the profile's folder before any route exists; the path policy refuses an empty root.
  return resolveWithinRoot(getActiveDataRoot(''), folder, { allowRoot: folder === '.' });
}

/** One that texts still show, though what it belonged to is deleted. */
function findKeptPicture(projectId: unknown, filePath: unknown): PathResult | undefined {
  const folder = resolveInProfile(`${KEPT_PICTURES}/${projectId}`);
  const kept = folder.ok ? resolveWithinRoot(folder.path, filePath) : folder;
  return kept.ok && existsSync(kept.path) ? kept : undefined;
}

function requireFolder(folder: PathResult, message: string): PathResult {
  return folder.ok && !existsSync(folder.path) ? pathFailure('storage_not_found', message) : folder;
}
