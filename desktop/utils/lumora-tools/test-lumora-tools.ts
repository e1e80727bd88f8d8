/*
 * Sets up the assistant's tools for a test, over a temporary store, a test clock, a test notebook
 * and a real conversation store. Opening writes the given files first and then builds the tools. A
 * test begins a turn, calls tools by name through the function it gets back, and checks the
 * answers, the recorded events and canvas changes, or the files on disk.
 */
import { dirname, join } from 'node:path';
import { createTestClock } from '../../../src/backend/base/clock/clock.js';
import { createTestStore } from '../../../src/backend/common/test-store.js';
import type { CanvasChange, DocumentUpdate } from '../../../src/shared/lumora-tool-events.js';
import type { JsonRecord } from '../../../src/shared/records.js';
import { createConversationStore } from '../lumora-conversations/conversation-store.js';
import { createTestNotebook } from '../notebook/test-notebook.js';
import { BUILT_IN_TOOLS } from '../tools/built-in-tools.js';
import { createLumoraTools } from './lumora-tools.js';
import type { ToolTurn } from './tool-types.js';

const stores = createTestStore();

/** The assistant's tools over a profile of their own. `files` maps paths in the profile to what they hold. */
export async function openLumoraTools(files: Record<string, unknown> = {}) {
  const { memory, basePath, write, read } = await stores.open();
  // The `..` leads from the memory folder up to the one that holds it. Strings are written as they
  // are, so a test can also plant a file that is no valid JSON.
  const writeFile = (path: string, content: unknown) =>
    write(join('..', path), typeof content === 'string' ? content : JSON.stringify(content));
  for (const [path, content] of Object.entries(files)) await writeFile(path, content);
  const notebookManager = createTestNotebook().open();
  const lumoraConversations = createConversationStore({ memoryPath: basePath, debugLog: () => {} });
  const tools = createLumoraTools({
    activeProfileId: 'anna',
    clock: createTestClock(),
    getBuiltInTools: () => [...BUILT_IN_TOOLS],
    getProfileDir: () => join(dirname(basePath), 'profile'),
    lumoraConversations,
    memoryManager: memory,
    notebookManager,
    resolvedPaths: { memoryPath: basePath, projectsPath: '', codebasePath: '' },
  });

  // Both lists are shared by all turns begun here and are not emptied between them.
  const events: DocumentUpdate[] = [];
  const changes: CanvasChange[] = [];

  // biome-ignore lint/suspicious/noExplicitAny: each test knows its tool and says what it expects
  type Answer = any;

  /** Calls tools in one turn. A failure is answered as its message alone. */
  function beginTurn(place: Partial<ToolTurn> = {}) {
    const conversation = lumoraConversations.startConversation();
    // `place` is spread last and wins: a test that passes its own `changeCanvas` finds nothing
    // added to `changes`.
    const runTool = tools.createSpecialTools({
      viewContext: {},
      conversation,
      writeEvent: (event) => events.push(event),
      async changeCanvas(change) {
        changes.push(change);
        return { applied: true };
      },
      ...place,
    });
    return async (name: string, args: JsonRecord = {}): Promise<Answer> => {
      const result = await runTool(name, args);
      // A null result is passed on as null. Any other text has to be JSON: an error result of
      // {"error":"no such node"} comes back as the bare string "no such node".
      const answer = result && JSON.parse(result.resultText);
      return result?.isError ? answer.error : answer;
    };
  }

  return {
    ...tools,
    profileRoot: dirname(basePath),
    beginTurn,
    events,
    changes,
    memoryManager: memory,
    notebookManager,
    lumoraConversations,
    writeFile,
    readFile: async (path: string) => JSON.parse(await read(join('..', path))),
  };
}
