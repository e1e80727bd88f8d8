import { AsyncLocalStorage } from 'node:async_hooks';
import { isRecord } from '#shared/values/unknown-values.js';
import { folderMark, listMarks, type MarkedRecord } from './marked-record.js';

/** What a model was told out of a record that is private, or may become so. */
export type ToldPassage = { text: string; marks: readonly string[] };

const current = new AsyncLocalStorage<ToldPassage[]>();
/** For each description that `keepMarks` was given, the marks of the records that it describes. */
const marksOfDescriptions = new WeakMap<object, readonly string[]>();

/** Runs a request that a model answers: whoever saves the answer learns what the model was told for it. */
export function notingPassages<Result>(task: () => Result): Result {
  return current.run([], task);
}

export function listToldPassages(): readonly ToldPassage[] {
  return current.getStore() ?? [];
}

/** To be called wherever records go to a model, with those that the text comes from. */
export function notePassage(text: string, ...records: object[]): void {
  noteMarked(text, listAllMarks(records));
}

/** Notes again what a model was told before, and is told once more. */
export function notePassages(passages: readonly ToldPassage[]): void {
  current.getStore()?.push(...passages);
}

function noteMarked(text: string, marks: readonly string[]): void {
  if (marks.length > 0) current.getStore()?.push({ text, marks });
}

/** Keeps a description as private as the records that it describes, for tools that tell a model only some of their fields. */
export function keepMarks<Description extends object>(
  description: Description,
  ...records: object[]
): Description {
  marksOfDescriptions.set(description, listAllMarks(records));
  return description;
}

/** The marks that records bear in their fields, and those that `keepMarks` has kept for them. */
function listAllMarks(records: readonly object[]): string[] {
  const kept = records.flatMap((record) => marksOfDescriptions.get(record) ?? []);
  return [...new Set([...kept, ...listMarks(records as MarkedRecord[])])];
}

/** Like `notePassage` for what a tool has found: each text within a record is as private as the record. */
export function noteToolResult(result: unknown, marks: readonly string[] = []): void {
  if (typeof result === 'string') noteMarked(result, marks);
  else if (Array.isArray(result)) for (const item of result) noteToolResult(item, marks);
  else if (isRecord(result)) {
    const { domain } = result;
    // Tools tell the folder of a notebook page as `domain`, without the page's `breadcrumb`.
    const folder = typeof domain === 'string' ? [folderMark(domain)] : [];
    const all = [...new Set([...marks, ...folder, ...listAllMarks([result])])];
    for (const value of Object.values(result)) noteToolResult(value, all);
  }
}
