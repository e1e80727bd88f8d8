import type { ChildProcess } from 'node:child_process';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { createJsonFile } from '../files/json-file.js';
import { endLeftTree, readStartTime } from './process-tree.js';

/** When each program was started, by its process id: the id alone may belong to another program by now. */
type StartTimes = Record<string, string>;

/** Remembers in a file which programs were started, in case the application crashes before it can end them. */
export function createProgramNotes(path: string) {
  const notes = createJsonFile<StartTimes>({
    path,
    parse: (value) =>
      Object.fromEntries(Object.entries(recordOf(value)).map(([pid, time]) => [pid, textOf(time)])),
    empty: () => ({}),
  });

  /** For a program that was just started, `detached` where that makes a group. */
  async function add({ pid }: ChildProcess): Promise<void> {
    const startTime = pid && (await readStartTime(pid));
    if (startTime) await notes.update((started) => ({ ...started, [pid]: startTime }));
  }

  /** Ends what a crash has left running, and forgets all but the programs of this run. */
  async function endLeft(running: readonly ChildProcess[] = []): Promise<void> {
    if (Object.keys(await notes.read()).length === 0) return;
    const ownIds = new Set(running.map(({ pid }) => String(pid)));
    await notes.update(async (started) => {
      const isOwn = ([pid]: [string, string]) => ownIds.has(pid);
      const left = Object.entries(started).filter((note) => !isOwn(note));
      await Promise.all(left.map(([pid, startTime]) => endLeftTree(Number(pid), startTime)));
      return Object.fromEntries(Object.entries(started).filter(isOwn));
    });
  }

  return { add, endLeft };
}
