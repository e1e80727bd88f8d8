import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { bubbleToTurn, type CursorTurn } from './cursor-turn.js';
import { parseValue, type StateDatabase } from './state-database.js';

export type BubbleSource = ReturnType<typeof createBubbleSource>;

/** Where messages have stood, newest layout first. */
const PLACES = [
  { table: 'cursorDiskKV', prefix: 'bubbleId:' },
  { table: 'cursorDiskKV', prefix: '' },
  { table: 'ItemTable', prefix: '' },
];

/** Reads the messages of one thread at a time out of a database that may hold gigabytes of them. */
export function createBubbleSource(global: StateDatabase) {
  // Without it, every question would go through the whole table.
  tryTo(() => global.exec('PRAGMA case_sensitive_like=ON'));
  const tables = new Set(
    global
      .prepare("SELECT name FROM sqlite_master WHERE type = 'table'")
      .all()
      .map(({ name }) => name),
  );
  const probes = PLACES.filter(({ table }) => tables.has(table)).map(({ table, prefix }) => ({
    prefix,
    statement: global.prepare(`SELECT key, value FROM ${table} WHERE key LIKE ? ORDER BY rowid`),
  }));
  const order = tables.has('cursorDiskKV')
    ? global.prepare('SELECT value FROM cursorDiskKV WHERE key = ?')
    : undefined;

  /** The turns of a thread; `isOrdered` tells that they stand as the user saw them last. Pictures are only counted. */
  function readTurns(composerId: string): { turns: CursorTurn[]; isOrdered: boolean; pictures: number } {
    // It would match the messages of other threads.
    const bubbles = composerId.includes('%') ? new Map<string, unknown>() : readBubbles(composerId);
    const shown = readOrder(composerId);
    const ids = shown.length > 0 ? shown : [...bubbles.keys()];
    return {
      turns: ids.flatMap((id) => bubbleToTurn(bubbles.get(id), id) ?? []),
      isOrdered: shown.length > 0,
      pictures: ids.flatMap((id) => listOf(recordOf(bubbles.get(id)).images)).length,
    };
  }

  function readBubbles(composerId: string): Map<string, unknown> {
    const bubbles = new Map<string, unknown>();
    for (const { prefix, statement } of probes) {
      const start = `${prefix}${composerId}:`;
      for (const { key, value } of statement.iterate(`${start}%`)) {
        // An "_" in an id stands for any character.
        if (!String(key).startsWith(start)) continue;
        const [bubbleId] = String(key).slice(start.length).split(':');
        bubbles.set(bubbleId!, parseValue(value));
      }
      if (bubbles.size > 0) break;
    }
    return bubbles;
  }

  /** Leaves out messages that the user has taken back. */
  function readOrder(composerId: string): string[] {
    const thread = recordOf(parseValue(order?.get(`composerData:${composerId}`)?.value));
    return listOf(thread.fullConversationHeadersOnly)
      .filter(isRecord)
      .map(({ bubbleId }) => textOf(bubbleId));
  }

  return { readTurns };
}

function tryTo(work: () => void): void {
  try {
    work();
  } catch {
    // It is slower without, and answers the same.
  }
}
