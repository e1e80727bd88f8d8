import { createWorkSlices } from '#base/processes/work-slices.js';
import type { PastConversation } from '#shared/memory/past-conversations.js';
import { turnOf } from '#shared/memory/turn-tag.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { onceForList } from '#store/records/once-for-list.js';
import { conversationOf } from '#store/records/search-indexes.js';
import { findGraphPaths } from '../utils/canvas/projects/project-graph-files.js';
import { surveyFiles } from '../utils/system/file-surveys/answer-survey.js';
import { createKnownFiles } from '../utils/system/file-surveys/known-files.js';
import { type CanvasTalk, SINGLE_CHAT } from './canvas-talk.js';

/** There is no `chat` where a canvas has a single one, and an empty one for what is not on it any more. */
export type FindChat = (entry: StoredEntry) => Pick<PastConversation, 'chat' | 'chatName'>;

type Canvas = ReturnType<typeof openCanvas>;

/**
 * Tells the chats of a canvas apart. What was said there names its canvas and its turn, and only the nodes know which turns belong
 * together.
 */
export function createCanvasChats(memoryManager: Pick<MemoryManager, 'baseMemoryPath'>) {
  const readCanvases = createKnownFiles(async (paths) =>
    (await surveyFiles('canvasChats', paths)).map((talk) => talk && openCanvas(talk)),
  );

  /** `findCanvas` answers the same object for a conversation until its canvas has changed. */
  return async function findCanvasChats(entries: readonly StoredEntry[]) {
    const canvases = await findCanvases(await listCanvases(entries));
    const findCanvas = (conversation: string) => canvases.get(conversation);
    const findChat: FindChat = (entry) => {
      const canvas = findCanvas(conversationOf(entry) ?? '');
      if (!canvas) return NOT_ON_CANVAS;
      const { turns, names } = canvas;
      if (!turns) return nameChat(names.values().next().value);
      const chat = turns.get(turnOf(entry) ?? '') ?? '';
      return { chat, ...nameChat(names.get(chat)) };
    };
    return { findCanvas, findChat };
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

function openCanvas({ turns, names }: CanvasTalk) {
  return { turns: turns && new Map(turns), names: new Map(names) };
}

const NOT_ON_CANVAS = {};
const NOT_READ = openCanvas(SINGLE_CHAT);
const nameChat = (chatName: string | undefined) => (chatName ? { chatName } : {});
