import { join } from 'node:path';
import { errorMessage } from '#shared/values/unknown-values.js';
import { type BubbleSource, createBubbleSource } from './bubble-source.js';
import type { CursorTurn } from './cursor-turn.js';
import { fillMissingTimestamps } from './fill-times.js';
import { inventoryWorkspaces, listWorkspaces, readWorkspaceItems } from './inventory.js';
import { resolveCursorGlobalDb, resolveCursorWorkspaceRoot } from './locations.js';
import { loadStateDatabases, type OpenStateDatabase, type StateDatabase } from './state-database.js';
import { type StitchedTurns, stitchTurns } from './stitch-turns.js';
import { type CursorThread, listThreads, readSharedThreads } from './threads.js';
import { makeTurnKey, openTurnTracker, type TrackedProfile, type TurnTracker } from './turn-tracker.js';
import { buildWorkspaceLabel, resolveWorkspaceMeta } from './workspace-meta.js';

/** A turn that no import has brought to this profile yet, or perhaps only its beginning: then it `isKnown`. */
export type NewTurn = CursorTurn & { key: string; turnIndex: number; isKnown: boolean };

/** Which memory was made of a turn. */
export type TurnMemory = Pick<NewTurn, 'key' | 'role'> & { memoryId: string };

/** `count` is that of all turns read, and `pictures` that of the pictures beside them. */
export type ReadTurns = { turns: NewTurn[]; count: number; pictures?: number };

export type ReadWorkspace = {
  label: string;
  folderPath: string | null;
  threads: Pick<CursorThread, 'composerId' | 'name'>[];
};

type OpenWorkspace = { id: string; threads: CursorThread[]; items: Map<string, unknown>; turnCount: number };

/**
 * Reads the editor's chats for one import, in the thread where it was made. Its databases answer at once or not at all,
 * which would hold up everybody else.
 */
export function createCursorReader() {
  let open: OpenStateDatabase;
  let root: string;
  let tracker: TurnTracker;
  let global: StateDatabase | undefined;
  let bubbles: BubbleSource | undefined;
  let sharedThreads = new Map<string, CursorThread[]>();
  let globalFailure: string | undefined;
  let workspace: OpenWorkspace;

  async function loadReader(): Promise<{ failure: string | null }> {
    try {
      open = await loadStateDatabases();
      return { failure: null };
    } catch (error) {
      return { failure: errorMessage(error) };
    }
  }

  /** Null when the editor is not installed. */
  async function openCursor(): Promise<{ root: string; workspaceIds: string[] } | null> {
    const found = resolveCursorWorkspaceRoot();
    if (!found) return null;
    root = found;
    openGlobal();
    return { root, workspaceIds: await listWorkspaces(root) };
  }

  /** Where it is there but cannot be read, the workspaces fail: half of their chats would come in their place. */
  function openGlobal(): void {
    const path = resolveCursorGlobalDb();
    if (!path) return;
    try {
      global = open(path);
      bubbles = createBubbleSource(global);
      sharedThreads = readSharedThreads(global);
    } catch (error) {
      globalFailure = errorMessage(error);
    }
  }

  async function openTracker(path: string, profile: TrackedProfile): Promise<void> {
    tracker = await openTurnTracker(path, profile);
  }

  async function readWorkspace(id: string): Promise<ReadWorkspace> {
    if (globalFailure !== undefined) throw new Error(globalFailure);
    const folder = join(root, id);
    const items = readWorkspaceItems(open, folder);
    const threads = listThreads(items, sharedThreads.get(id));
    workspace = { id, threads, items, turnCount: 0 };
    const meta = await resolveWorkspaceMeta(folder);
    return {
      label: buildWorkspaceLabel(id, meta),
      folderPath: meta.folderPath,
      threads: threads.map(({ composerId, name }) => ({ composerId, name })),
    };
  }

  /** Of the workspace that was read last. */
  function readThread(place: number): ReadTurns {
    const thread = workspace.threads[place]!;
    const { composerId, name } = thread;
    const { turns, isOrdered, pictures } = readThreadTurns(thread);
    fillMissingTimestamps(turns, thread);
    if (!isOrdered) turns.sort((a, b) => a.unixMs! - b.unixMs!);
    const named = turns.map((turn) => ({ ...turn, composerId, composerName: name ?? undefined }));
    return { ...pickNew(named), pictures };
  }

  function readThreadTurns({ composerId, turns }: CursorThread) {
    if (turns) return { turns: turns.map((turn) => ({ ...turn })), isOrdered: true, pictures: 0 };
    return bubbles?.readTurns(composerId) ?? { turns: [], isOrdered: false, pictures: 0 };
  }

  /** Of the workspace that was read last, when it has no other turns. */
  function readPrompts(): ReadTurns & Omit<StitchedTurns, 'turns'> {
    const { turns, ...counts } = stitchTurns(workspace.items, workspace.threads);
    return { ...pickNew(turns), ...counts };
  }

  function pickNew(turns: CursorTurn[]): ReadTurns {
    const first = workspace.turnCount;
    workspace.turnCount += turns.length;
    const keyed = turns.map((turn, place) => {
      const turnIndex = first + place;
      const key = makeTurnKey(workspace.id, turnIndex, turn);
      return { ...turn, turnIndex, key, isKnown: tracker.has(key) };
    });
    const isNew = (turn: NewTurn) => !turn.isKnown || tracker.mayHaveGrown(turn.key, turn);
    return { turns: keyed.filter(isNew), count: turns.length };
  }

  /** Notes turns of the workspace that was read last as imported. */
  async function trackTurns(turns: TurnMemory[]): Promise<void> {
    for (const { key, ...turn } of turns) tracker.add(key, { ...turn, workspaceId: workspace.id });
    await tracker.save();
  }

  return {
    inventoryWorkspaces,
    loadReader,
    openCursor,
    openTracker,
    readWorkspace,
    readThread,
    readPrompts,
    trackTurns,
    saveTracker: () => tracker.save(),
    closeCursor: () => global?.close(),
  };
}
