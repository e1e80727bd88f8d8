import { createWorkSlices } from '#base/processes/work-slices.js';
import type { PastConversation } from '#shared/memory/past-conversations.js';
import { readSide } from '#store/exchanges/group-exchanges.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { onceForList } from '#store/records/once-for-list.js';
import { conversationOf } from '#store/records/search-indexes.js';
import { findGraphPaths } from '../utils/canvas/projects/project-graph-files.js';
import { surveyFiles } from '../utils/system/file-surveys/answer-survey.js';
import { createKnownFiles } from '../utils/system/file-surveys/known-files.js';
import { type CanvasTalk, SINGLE_CHAT, startOf } from './canvas-talk.js';

/** There is no `chat` where a canvas has a single one, and an empty one for what is not on it any more. */
export type FindChat = (entry: StoredEntry) => Pick<PastConversation, 'chat' | 'chatName'>;

type Canvas = ReturnType<typeof openCanvas>;

/**
 * Tells the chats of a canvas apart. What was said there names the canvas alone, and only its nodes know what belongs
 * together.
 */
export function createCanvasChats(memoryManager: Pick<MemoryManager, 'baseMemoryPath' | 'getExchanges'>) {
  const readCanvases = createKnownFiles(async (paths) =>
    (await surveyFiles('canvasChats', paths)).map((talk) => talk && openCanvas(talk)),
  );

  /**
   * `findCanvas` answers the same object for a conversation until its canvas has changed. What was said on `canvases` can be
   * told apart once they are read; all else at once.
   */
  return async function findCanvasChats(entries: readonly StoredEntry[]) {
    const canvases = await listCanvases(entries);
    let read: ReadonlyMap<string, Canvas> = new Map();
    const whenRead = findCanvases(canvases).then((found) => {
      read = found;
    });
    // Whoever waits for it hears of a failure.
    whenRead.catch(() => {});
    const exchanges = await memoryManager.getExchanges();
    const chats = new Map<string, string>();
    const findCanvas = (conversation: string) => read.get(conversation);
    const findChat: FindChat = (entry) => {
      const canvas = read.size > 0 ? findCanvas(conversationOf(entry) ?? '') : undefined;
      if (!canvas) return NOT_ON_CANVAS;
      const { talk, names } = canvas;
      if (!talk) return nameChat(names.values().next().value);
      const { id, records } = exchanges.find(entry);
      const chat = chats.get(id) ?? findChatOf(records, talk);
      chats.set(id, chat);
      return { chat, ...nameChat(names?.get(chat)) };
    };
    return { canvases, whenRead, findCanvas, findChat };
  };

  async function findCanvases(ids: ReadonlySet<string>): Promise<Map<string, Canvas>> {
    if (ids.size === 0) return new Map();
    const paths = await findGraphPaths(memoryManager.baseMemoryPath);
    const wanted = [...paths].filter(([id]) => ids.has(id));
    const canvases = await readCanvases(wanted.map(([, path]) => path));
    return new Map(wanted.map(([id], number) => [id, canvases[number] ?? NOT_READ]));
  }
}

/** Those on which something was said. */
const listCanvases = onceForList(async (entries) => {
  const canvases = new Set<string>();
  const slices = createWorkSlices();
  let known: StoredEntry['tags'];
  for (const entry of entries) {
    // Most records share the list of their tags with the one before.
    if (entry.tags === known) continue;
    known = entry.tags;
    if (slices.isOver()) await slices.next();
    const id = entry.tags?.includes('source:kestrelbay') && conversationOf(entry);
    if (id) canvases.add(id);
  }
  return canvases;
});

function openCanvas({ talk, names }: CanvasTalk) {
  return {
    talk: talk && { user: new Map(talk.user), assistant: new Map(talk.assistant) },
    names: new Map(names),
  };
}

function findChatOf(records: readonly StoredEntry[], talk: NonNullable<Canvas['talk']>): string {
  const [asked, answered] = (['user', 'assistant'] as const).map((speaker) => {
    const said = records.map((record) => readSide(record, speaker)).find(Boolean) ?? '';
    return talk[speaker].get(startOf(said)) ?? [];
  }) as [string[], string[]];
  // "Go on" is said in many.
  return asked.find((chat) => answered.includes(chat)) ?? asked[0] ?? answered[0] ?? '';
}

const NOT_ON_CANVAS = {};
const NOT_READ = openCanvas(SINGLE_CHAT);
const nameChat = (chatName: string | undefined) => (chatName ? { chatName } : {});
