import { createHash } from 'node:crypto';
import { createJsonFile } from '#base/files/json-file.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { HOUR_MS } from '#shared/values/durations.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { CursorTurn } from './cursor-turn.js';

export type TurnTracker = Awaited<ReturnType<typeof openTurnTracker>>;

/** Longer than a model writes one message. */
const LONGEST_ANSWER_MS = HOUR_MS;
const TEXT_LENGTH = 200;
const KEY_LENGTH = 24;

type ImportedTurn = Pick<CursorTurn, 'role'> & { workspaceId: string; memoryId: string };

export type TrackedProfile = {
  /** Of the chats that it holds, and of those that were deleted there. */
  memoryIds: readonly string[];
  /** From then on, all that earlier versions have imported came to this profile. */
  sinceMs: number;
};

/**
 * Remembers every turn that was ever imported, and the memories that were made of it, one for each profile. An import has it
 * to itself.
 */
export async function openTurnTracker(path: string, { memoryIds, sinceMs }: TrackedProfile) {
  const own = new Set<unknown>(memoryIds);
  const file = createJsonFile<JsonRecord>({ path, parse: recordOf, empty: () => ({}) });
  // A name from the file may be one that every object has.
  const imported = new Map(Object.entries(recordOf((await file.read()).importedTurns)));
  let hasChanged = false;

  return {
    /** Whether this profile has its memory, or had it until somebody deleted it. */
    has(key: string): boolean {
      const note = recordOf(imported.get(key));
      // Earlier versions have kept no ids, and not noted what was deleted.
      if (!note.memoryIds) return Date.parse(textOf(note.importedAt)) > sinceMs;
      return listOf(note.memoryIds).some((id) => own.has(id));
    },
    /** Whether it was imported so soon after its beginning that there may be more of it now. */
    mayHaveGrown(key: string, { bubbleId, unixMs = 0 }: CursorTurn): boolean {
      const importedMs = Date.parse(textOf(recordOf(imported.get(key)).importedAt));
      return bubbleId !== undefined && importedMs - unixMs < LONGEST_ANSWER_MS;
    },
    add(key: string, { workspaceId, role, memoryId }: ImportedTurn): void {
      const others = listOf(recordOf(imported.get(key)).memoryIds);
      const memoryIds = [...new Set([...others, memoryId])];
      imported.set(key, { importedAt: new Date().toISOString(), workspaceId, role, memoryIds });
      hasChanged = true;
    },
    async save(): Promise<void> {
      if (!hasChanged) return;
      const tracker = { version: 1, importedTurns: Object.fromEntries(imported) };
      await writeFileAtomic(path, `${JSON.stringify(tracker, null, 2)}\n`);
      hasChanged = false;
    },
  };
}

/** The same for the same turn in every import. `turnIndex` is its place among the turns of the workspace. */
export function makeTurnKey(workspaceId: string, turnIndex: number, turn: CursorTurn): string {
  const { bubbleId, composerId = '', role, text, unixMs = '' } = turn;
  const identity =
    bubbleId === undefined
      ? [workspaceId, turnIndex, role, text.slice(0, TEXT_LENGTH), unixMs]
      : [workspaceId, composerId, `bubble:${bubbleId}`];
  return createHash('sha256').update(identity.join('|')).digest('hex').slice(0, KEY_LENGTH);
}
