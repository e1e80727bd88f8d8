import { basename } from 'node:path';
import { isRecord, recordOf } from '#shared/values/unknown-values.js';
import { parseJson } from './parse-json.js';
import { replaceDamaged, setAside, tellDamaged } from './set-aside.js';
import type { WriteOptions } from './write-atomic.js';

export type JsonFileOptions<T> = WriteOptions & {
  path: string;
  /**
   * Turns what the file holds into a typed value, with defaults for what older files lack. Throws when it is no use, such
   * as what was rescued of a text without the text itself.
   */
  parse: (value: unknown, isRescued: boolean) => T;
  /** The value of a file that does not exist yet. */
  empty: () => T;
  /**
   * For what nobody could write again: a file of which nothing can be read stays in its place, to be mended, and every
   * change fails.
   */
  staysWhenLost?: boolean;
  /** In one line, for what is large and read by programs only. */
  isCompact?: boolean;
};

export type JsonContent<T> = {
  value: T;
  /** A damaged file is `rescued` when a part of it can be used, else `lost`. */
  state: 'missing' | 'whole' | 'rescued' | 'lost';
};

/** What the text of a JSON file means, and what becomes of a damaged one. */
export function createJsonContent<T>(options: JsonFileOptions<T>) {
  const { path, parse, empty, staysWhenLost, isCompact, mode } = options;

  /** Undefined for a damaged file. */
  function readWhole(text: string | null): JsonContent<T> | undefined {
    if (text === null) return { value: empty(), state: 'missing' };
    try {
      return { value: parse(parseJson(text), false), state: 'whole' };
    } catch {
      return undefined;
    }
  }

  /** Takes what `rescueJson` has found. */
  function readRest(left: unknown): JsonContent<T> {
    try {
      if (left !== undefined) return { value: parse(left, true), state: 'rescued' };
    } catch {
      // It is no use without what is lost.
    }
    return { value: empty(), state: 'lost' };
  }

  /** The lists and tables that every such file has, for `rescueJson`. */
  function listNames(): string[] {
    const members = Object.entries(recordOf(empty()));
    return members.flatMap(([name, member]) => (Array.isArray(member) || isRecord(member) ? name : []));
  }

  function toText(value: T): string {
    return isCompact ? JSON.stringify(value) : `${JSON.stringify(value, null, 2)}\n`;
  }

  /** Why a file takes no change. */
  function findRefusal({ state }: JsonContent<T>): Error | undefined {
    if (state !== 'lost' || !staysWhenLost) return undefined;
    return new Error(`${basename(path)} is damaged and was left as it is`);
  }

  /** Keeps a damaged file beside its place, and puts there what is left of it. */
  function mend(content: JsonContent<T>): void {
    if (findRefusal(content)) tellDamaged(path);
    else if (content.state === 'rescued') replaceDamaged(path, toText(content.value), { mode });
    else if (content.state === 'lost') setAside(path);
  }

  /** For a reader, who can do with what is left where nothing can be written. */
  function tryToMend(content: JsonContent<T>): T {
    try {
      mend(content);
    } catch {
      tellDamaged(path);
    }
    return content.value;
  }

  return { readWhole, readRest, listNames, toText, findRefusal, mend, tryToMend };
}
