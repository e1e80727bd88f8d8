import { dirname, join } from 'node:path';
import { createTestClock } from '#base/clock/clock.js';
import type { CanvasChange, DocumentUpdate } from '#shared/lumora/lumora-tool-events.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { createTestStore } from '#store/test-store.js';
import { createDefaultSettings } from '../../../settings/default-settings.js';
import { createProjectIndex } from '../../canvas/projects/project-index.js';
import { withWorkspaces } from '../../canvas/projects/project-index-utils.js';
import { createNews } from '../../feeds/news/news.js';
import { createTwitterTrends } from '../../feeds/twitter-trends/twitter-trends.js';
import { createTestErrands } from '../../jobs/errands/test-errands.js';
import { createNotificationStore } from '../../jobs/notifications/notification-store.js';
import { createTestNotebook } from '../../knowledge/notebook/test-notebook.js';
import { createTestWriter } from '../../models/model-policy/test-writer.js';
import { createInterests } from '../../profile/interests/interests.js';
import { BUILT_IN_TOOLS } from '../../tools/catalogue/built-in-tools.js';
import { createTestConsent } from '../../tools/consent/test-consent.js';
import { createConversationStore } from '../lumora-conversations/conversation-store.js';
import { createLumoraTools } from './lumora-tools.js';
import type { ToolServices } from './tool-families.js';
import type { ToolTurn } from './tool-types.js';

const stores = createTestStore();

/**
 * The assistant's tools over a profile of their own. `files` maps paths in the profile to what they hold; `services` take
 * the place of the usual ones.
 */
export async function openLumoraTools(
  files: Record<string, unknown> = {},
  services: Partial<ToolServices> = {},
) {
  const { memory, basePath, write, read } = await stores.open();
  const writeFile = (path: string, content: unknown) =>
    write(join('..', path), typeof content === 'string' ? content : JSON.stringify(content));
  for (const [path, content] of Object.entries(files)) await writeFile(path, content);
  const notebookManager = createTestNotebook().open();
  const lumoraConversations = createConversationStore({ memoryPath: basePath, debugLog: () => {} });
  const clock = createTestClock();
  const debugLog = () => {};
  const settings = createDefaultSettings('');
  const settingsManager = { getSettings: () => settings };
  const resolvedPaths = { memoryPath: basePath, projectsPath: '', codebasePath: '' };
  const getProfileDir = () => join(dirname(basePath), 'profile');
  const { writeText } = createTestWriter(settingsManager);
  const userConsent = createTestConsent();
  const common = { resolvedPaths, clock, debugLog, settingsManager, writeText, errands: createTestErrands() };
  const tools = createLumoraTools({
    ...common,
    activeProfileId: 'anna',
    captureMainViewScreenshot: async () => null,
    recordChange() {},
    reloadAnswers() {},
    userConsent,
    getBuiltInTools: () => [...BUILT_IN_TOOLS],
    getProfileDir,
    lumoraConversations,
    memoryManager: memory,
    notebookManager,
    projectIndexUtils: withWorkspaces(createProjectIndex({ indexDir: dirname(basePath) })),
    interests: createInterests(common),
    news: createNews({
      ...common,
      usageLog: { recordUsage: async () => true },
      notificationStore: createNotificationStore({ clock }),
    }),
    twitterTrends: createTwitterTrends({
      ...common,
      getProfileDir,
      usageLog: { recordUsage: async () => true },
      encryptLocal: (text) => text,
      decryptLocal: (text) => text,
    }),
    ...services,
  });

  const events: DocumentUpdate[] = [];
  const changes: CanvasChange[] = [];

  // biome-ignore lint/suspicious/noExplicitAny: each test knows its tool and says what it expects
  type Answer = any;

  /** Calls tools in one turn, and answers what the model and the turn are told. */
  function openTurn(place: Partial<ToolTurn> = {}) {
    const conversation = lumoraConversations.startConversation();
    return tools.createSpecialTools({
      viewContext: {},
      conversation,
      signal: new AbortController().signal,
      writeEvent: (event) => events.push(event),
      async changeCanvas(change) {
        changes.push(change);
        return { applied: true };
      },
      ...place,
    });
  }

  /** The same, with the answer alone. Of a failure it is the message. */
  function beginTurn(place: Partial<ToolTurn> = {}) {
    const runTool = openTurn(place);
    return async (name: string, args: JsonRecord = {}): Promise<Answer> => {
      const result = await runTool(name, args);
      const answer = result && JSON.parse(result.resultText);
      return result?.isError ? answer.error : answer;
    };
  }

  /** Calls each tool in a turn of its own. What the model has learned is known from the conversation's file alone, as after a restart. */
  function converse() {
    const conversation = lumoraConversations.startConversation();
    return async (name: string, args: JsonRecord = {}): Promise<Answer> => {
      const { resultText, isError } = (await openTurn({ conversation })(name, args))!;
      const call = { id: '', name, args, result: resultText.slice(0, 4000), textPosAtCall: 0 };
      const [timestamp, viewAtTime, provider] = ['', null, 'anthropic'] as const;
      conversation.messages.push({
        ...{ role: 'assistant', content: '', timestamp, viewAtTime, model: '', provider },
        toolCalls: [{ ...call, status: isError ? 'error' : 'success' }],
      });
      const answer = JSON.parse(resultText);
      return isError ? answer.error : answer;
    };
  }

  return {
    ...tools,
    userConsent,
    clock,
    settings,
    profileRoot: dirname(basePath),
    openTurn,
    beginTurn,
    converse,
    events,
    changes,
    memoryManager: memory,
    notebookManager,
    lumoraConversations,
    writeFile,
    readFile: async (path: string) => JSON.parse(await read(join('..', path))),
  };
}
