/*
 * Builds a profile on disk and puts the tool executor over it, so that tests can call tools by
 * name as a model would. openTools writes the project index and the given files first, then wires
 * up the services and hands back a call function with the objects a test may want to inspect.
 * Memory, project index and lists come from the program's own factories, while consent, errands,
 * the writer and the notebook come from test helpers.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { ProjectsIndex } from '#shared/projects/projects.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { createTestStore } from '#store/test-store.js';
import { embedTopics } from '#store/vectors/test-embedder.js';
import { createDefaultSettings } from '../../../settings/default-settings.js';
import { createHelpSearch } from '../../assistant/help-search/help-search.js';
import { createProjectIndex } from '../../canvas/projects/project-index.js';
import { withWorkspaces } from '../../canvas/projects/project-index-utils.js';
import { createNews } from '../../feeds/news/news.js';
import { createTwitterTrends } from '../../feeds/twitter-trends/twitter-trends.js';
import { createTestErrands } from '../../jobs/errands/test-errands.js';
import { createNotificationStore } from '../../jobs/notifications/notification-store.js';
import {
  embeddedGetDocumentsIndexForAPI,
  embeddedSearchDocuments,
} from '../../knowledge/ingested-documents/ingested-documents.js';
import { createKeystoneProposer } from '../../knowledge/keystones/propose-keystone.js';
import { createTestNotebook } from '../../knowledge/notebook/test-notebook.js';
import { createTestWriter } from '../../models/model-policy/test-writer.js';
import { createUsageLog } from '../../models/usage-log/usage-log.js';
import { createIdeaStore } from '../../profile/ideas/idea-store.js';
import { createInterests } from '../../profile/interests/interests.js';
import { createTodoStore } from '../../profile/todos/todo-store.js';
import { createTestConsent } from '../consent/test-consent.js';
import { createToolExecutor } from './tool-executor.js';

const stores = createTestStore();

/**
 * A test that brings its own projects has to include this id if its calls are to find their
 * current project.
 */
const PROJECT_ID = 'atlas';
/**
 * A context given to call replaces this one whole. Calls that pass only a conversation therefore
 * run without a current project.
 */
const IN_PROJECT = { currentProjectId: PROJECT_ID };

/** The tools over a profile of their own with one project. `files` maps paths in the profile to what they hold. */
export async function openTools(files: Record<string, string> = {}, index: Partial<ProjectsIndex> = {}) {
  // The profile is the folder above the memory. Paths in files start there, which is why tests
  // write memory files under "memories/".
  const { memory, basePath } = await stores.open({}, { embeddingProviderFactory: embedTopics });
  const profileDir = dirname(basePath);
  // writeFile does not make folders, so the parent is made first.
  const write = async (path: string, content: string) => {
    await mkdir(dirname(join(profileDir, path)), { recursive: true });
    await writeFile(join(profileDir, path), content);
  };
  const projects = [{ id: PROJECT_ID, name: 'Atlas', folderName: 'atlas' }];
  // index is spread last: a projects list in it replaces the Atlas project and is not added to it,
  // while other keys such as categories join it.
  await write('projects_index.json', JSON.stringify({ projects, ...index }));
  // Written after the index, so a test may also give projects_index.json itself and overwrite it.
  for (const [path, content] of Object.entries(files)) await write(path, content);

  // Needed when no given file lies under projects. With recursive set, an existing folder is no
  // error.
  await mkdir(join(profileDir, 'projects'), { recursive: true });

  const debugLog = () => {};
  const resolvedPaths = {
    memoryPath: basePath,
    projectsPath: join(profileDir, 'projects'),
    codebasePath: '',
  };
  // Each getSettings returns this same object, so all services see one state of the settings.
  const settings = createDefaultSettings(profileDir);
  const settingsManager = { getSettings: () => settings };
  const { writeText } = createTestWriter(settingsManager);
  // One object serves both news and trends.
  const errands = createTestErrands();
  const userConsent = createTestConsent();
  const projectIndexUtils = withWorkspaces(createProjectIndex({ indexDir: profileDir }));
  const { createGlobalExecuteTool, leaveOutIdleTools } = createToolExecutor({
    debugLog,
    memoryManager: memory,
    projectIndexUtils,
    resolvedPaths,
    settingsManager,
    interests: createInterests({ resolvedPaths, debugLog, settingsManager, writeText }),
    news: createNews({
      errands,
      resolvedPaths,
      debugLog,
      settingsManager,
      writeText,
      usageLog: { recordUsage: async () => true },
      notificationStore: createNotificationStore(),
    }),
    twitterTrends: createTwitterTrends({
      errands,
      resolvedPaths,
      debugLog,
      settingsManager,
      writeText,
      getProfileDir: () => join(profileDir, 'profile'),
      usageLog: { recordUsage: async () => true },
      // Text goes through unchanged both ways, so whatever is stored this way stays readable in a
      // test.
      encryptLocal: (text) => text,
      decryptLocal: (text) => text,
    }),
    todoStore: createTodoStore({ profilesRoot: '' }),
    ideaStore: createIdeaStore({ profilesRoot: '' }),
    help: createHelpSearch({ corpusPath: join(profileDir, 'help.json') }),
    getKeystoneBaseDir: () => basePath,
    getProfileDir: () => join(profileDir, 'profile'),
    writeText,
    proposeKeystone: createKeystoneProposer({ memoryManager: memory, getKeystoneBaseDir: () => basePath }),
    // Together with the empty list of getAllAvailableTools, this leaves the tests without any MCP
    // tool.
    executeMcpTool: async () => undefined,
    userConsent,
    getAllAvailableTools: async () => [],
    usageLog: createUsageLog({ debugLog, getProfileDir: () => join(profileDir, 'profile') }),
    notebookManager: createTestNotebook().open(),
    activeProfileId: 'anna',
    // Tools report their changes here and the reports are dropped, so a test has to look at
    // answers or stored data.
    recordChange() {},
    embeddedGetDocumentsIndexForAPI,
    embeddedSearchDocuments,
  });
  const executeTool = createGlobalExecuteTool(memory, debugLog, projectIndexUtils, resolvedPaths);

  // biome-ignore lint/suspicious/noExplicitAny: each test knows its tool and says what it expects
  type Answer = any;
  // Expect a failing tool to resolve to an object with an error text; the tests compare that
  // object and do not wait for a rejection.
  function call(name: string, args: JsonRecord = {}, context: JsonRecord = IN_PROJECT): Promise<Answer> {
    return executeTool(name, args, context);
  }

  // userConsent is the object the executor holds: a test sets its outcome before a call and reads
  // afterwards what was asked. For workspace only the path is given; openTools itself makes just
  // the projects folder above it.
  return {
    memory,
    profileDir,
    workspace: join(profileDir, 'projects', 'atlas'),
    call,
    userConsent,
    leaveOutIdleTools,
  };
}
