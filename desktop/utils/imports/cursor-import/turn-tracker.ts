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

/** Remembers every turn that was ever imported, and by whom. An import has it to itself. */
export async function openTurnTracker(path: string, profileId: string) {
  const file = createJsonFile<JsonRecord>({ path, parse: recordOf, empty: () => ({}) });
  // A name from the file may be one that every object has.
  const imported = new Map(Object.entries(recordOf((await file.read()).importedTurns)));
  let hasChanged = false;

  return {
    /** Whether this profile has got it. */
    has(key: string, { composerId }: Pick<CursorTurn, 'composerId'>): boolean {
      const { profileIds } = recordOf(imported.get(key));
      if (profileIds) return listOf(profileIds).includes(profileId);
      // Earlier versions did not tell profiles apart. The store knows the turns of a chat by itself.
      return imported.has(key) && !composerId;
    },
    /** Whether it was imported so soon after its beginning that there may be more of it now. */
    mayHaveGrown(key: string, { bubbleId, unixMs = 0 }: CursorTurn): boolean {
      const importedMs = Date.parse(textOf(recordOf(imported.get(key)).importedAt));
      return bubbleId !== undefined && importedMs - unixMs < LONGEST_ANSWER_MS;
    },
    add(key: string, workspaceId: string, role: CursorTurn['role']): void {
      const others = listOf(recordOf(imported.get(key)).profileIds);
      const profileIds = [...new Set([...others, profileId])];
      imported.set(key, { importedAt: new Date().toISOString(), workspaceId, role, profileIds });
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
