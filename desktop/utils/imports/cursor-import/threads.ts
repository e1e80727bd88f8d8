import { addToGroup } from '#shared/values/group-by.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { type CursorTurn, readTime } from './cursor-turn.js';
import { readItems, type StateDatabase } from './state-database.js';

/** A chat of the editor. */
export type CursorThread = {
  /** Empty for one that cannot be read. */
  composerId: string;
  name: string | null;
  createdAt?: number;
  lastUpdatedAt?: number;
  /** Where the list of chats holds their messages as well. */
  turns?: CursorTurn[];
};

export const THREADS_KEY = 'composer.composerData';
/** Chats of 2024. */
export const TABS_KEY = 'workbench.panel.aichat.view.aichat.chatdata';
const ALL_THREADS_KEY = 'composer.composerHeaders';

/** The chats that the database of all workspaces lists, by workspace. Those of before 2026 list their own. */
export function readSharedThreads(global: StateDatabase): Map<string, CursorThread[]> {
  const headers = recordOf(readItems(global, [ALL_THREADS_KEY]).get(ALL_THREADS_KEY));
  const threads = new Map<string, CursorThread[]>();
  for (const composer of listOf(headers.allComposers).filter(isRecord)) {
    const workspaceId = textOf(recordOf(composer.workspaceIdentifier).id);
    addToGroup(threads, workspaceId, readThread(composer));
  }
  return threads;
}

/** All chats of a workspace: its own list, and what others know of it. */
export function listThreads(
  items: Map<string, unknown>,
  shared: readonly CursorThread[] = [],
): CursorThread[] {
  const own = listOf(recordOf(items.get(THREADS_KEY)).allComposers).map((composer) =>
    readThread(recordOf(composer)),
  );
  const known = new Set(own.map(({ composerId }) => composerId));
  const tabs = listOf(recordOf(items.get(TABS_KEY)).tabs)
    .filter(isRecord)
    .map(readTab);
  return [...own, ...[...shared, ...tabs].filter(({ composerId }) => !known.has(composerId))];
}

function readThread({ composerId, name, createdAt, lastUpdatedAt }: JsonRecord): CursorThread {
  return {
    composerId: textOf(composerId),
    name: textOf(name) || null,
    createdAt: readTime(Number(createdAt)),
    lastUpdatedAt: readTime(Number(lastUpdatedAt)),
  };
}

function readTab({ tabId, chatTitle, lastSendTime, bubbles }: JsonRecord): CursorThread {
  const turns = listOf(bubbles).map((bubble, place): CursorTurn => {
    const { type, id, text, rawText } = recordOf(bubble);
    const role = type === 'user' ? 'user' : 'assistant';
    return { bubbleId: textOf(id) || String(place), role, text: textOf(text) || textOf(rawText) };
  });
  return {
    composerId: textOf(tabId),
    name: textOf(chatTitle) || null,
    lastUpdatedAt: readTime(lastSendTime),
    turns: turns.filter(({ text }) => text.trim()),
  };
}
