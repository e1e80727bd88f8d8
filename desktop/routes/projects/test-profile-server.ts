/*
 * Starts a test server with the project and file routes for one new profile folder. The stores are
 * built from paths in and around that folder, so routes and tests meet the same files, and the
 * caller gets profileDir and the context next to what startTestServer returns. A test can pass its
 * own writeText; without one, a call for text is rejected.
 */
import { mkdir, realpath } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { Router } from 'express';
import { createTestStore } from '#store/test-store.js';
import { startTestServer } from '../../server/test-server.js';
import { createConversationStore } from '../../utils/assistant/lumora-conversations/conversation-store.js';
import { createProjectIndex } from '../../utils/canvas/projects/project-index.js';
import { withWorkspaces } from '../../utils/canvas/projects/project-index-utils.js';
import { createNotebookManager } from '../../utils/knowledge/notebook/notebook-manager.js';
import { createIdeaStore } from '../../utils/profile/ideas/idea-store.js';
import { createTodoStore } from '../../utils/profile/todos/todo-store.js';
import { createProfileRegistry } from '../../utils/system/profiles/profile-registry.js';
import { createFilesystemRoutes } from '../filesystem/index.js';
import { createProjectRoutes } from './index.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

const store = createTestStore();

/** The project and file routes over the real stores of a new profile. */
export async function startProfileServer({
  writeText,
}: Partial<Pick<ProjectRoutesContext, 'writeText'>> = {}) {
  const { memory, basePath } = await store.open();
  // realpath resolves symbolic links, so the paths derived below compare equal to resolved ones
  // even where a parent folder is a link.
  const profileDir = await realpath(dirname(basePath));
  const projectsPath = join(profileDir, 'projects');
  // Without the recursive option, mkdir fails if the folder exists, so this counts on store.open()
  // giving a fresh profile.
  await mkdir(projectsPath);
  // The variable holds for the whole process: a second call turns it to its own profile.
  process.env.KESTRELBAY_USER_DATA_DIR = profileDir;

  const context = {
    activeProfileId: basename(profileDir),
    debugLog: () => {},
    recordChange: () => {},
    memoryManager: memory,
    resolvedPaths: { projectsPath, memoryPath: basePath, codebasePath: '' },
    getProfileDir: () => join(profileDir, 'profile'),
    getKeystoneBaseDir: () => basePath,
    ideaStore: createIdeaStore({ profilesRoot: dirname(profileDir) }),
    lumoraConversations: createConversationStore({ memoryPath: basePath, debugLog: () => {} }),
    notebookManager: createNotebookManager({
      runtimeProfileRegistry: createProfileRegistry({ profilesRoot: dirname(profileDir) }),
      getActiveDataRoot: () => profileDir,
    }),
    todoStore: createTodoStore({ profilesRoot: dirname(profileDir) }),
    projectIndexUtils: withWorkspaces(createProjectIndex()),
    writeText: writeText ?? (() => Promise.reject(new Error('There is no model here'))),
  };
  const router = Router().use(createProjectRoutes(context), createFilesystemRoutes(context));
  return { ...(await startTestServer(router)), profileDir, context };
}
