/*
 * Builds the file tools that scripts use, wired to one configuration that is read and printed when
 * the module loads. Each tool turns a requested path into an allowed one through the same
 * resolver, which asks findWorkspace for a project's folder. The edit operations are built on the
 * file operations, so the order of the constants matters.
 */
import { mkdir } from 'node:fs/promises';
import { resolveProjectWorkspaceWithProof } from '#base/paths/path-policy.js';
import { openProjectsIndex } from '../projects-index.js';
import { printConfiguration, readConfiguration } from './configuration.js';
import { log } from './debug-file.js';
import { createEditOperations } from './edit-operations.js';
import { createFileOperations } from './file-operations.js';
import { createPathResolver } from './resolve-safe-path.js';

export { log } from './debug-file.js';
export { EXCLUDED_PATHS } from './excluded-paths.js';

const configuration = readConfiguration();
printConfiguration(configuration);

export const READ_ONLY_ROOT_DIRECTORIES = configuration.readOnlyRoots;
export const PROJECTS_BASE_DIR = configuration.projectsPath;
export const MEMORY_BASE_PATH = configuration.memoryPath;
export const CONTEXT_FILE_PATH = configuration.contextFile;

export const resolveSafePath = createPathResolver({ ...configuration, findWorkspace, log });

const files = createFileOperations({ resolveSafePath, projectsPath: PROJECTS_BASE_DIR, log });
export const {
  listFiles,
  readFileContent,
  readFileContentBinary,
  createDirectoryRecursive,
  writeFileContent,
  deleteFileOrDirectory,
  moveFile,
  copyFile,
  deleteFile,
} = files;

export const { editFileSection, insertLines, findAndReplace } = createEditOperations({
  resolveSafePath,
  ...files,
});

/**
 * Reads the index anew on each call, so a project added after loading is found.
 */
async function findWorkspace(projectId: string): Promise<string | null> {
  const { projects } = await openProjectsIndex().read();
  // A new profile gets the folder with its first project's files.
  await mkdir(PROJECTS_BASE_DIR, { recursive: true });
  const workspace = await resolveProjectWorkspaceWithProof({
    projectId,
    projectsPath: PROJECTS_BASE_DIR,
    getProjectById: (id) => projects.find((project) => project.id === id),
  });
  if (workspace.ok) return workspace.path;
  // The resolver turns null into its "not found" error; other failures keep their own message.
  if (['project_not_found', 'invalid_id'].includes(workspace.error.code)) return null;
  throw new Error(workspace.error.message);
}
