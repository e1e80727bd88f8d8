import { listOf, recordOf, textOf } from '../../shared/unknown-values.js';

/** A record of any store, with the fields that tell where it belongs. */
export type MarkedRecord = {
  /** Memories name their projects here. */
  tags?: readonly string[];
  projectId?: unknown;
  /** Of a page of the notebook. */
  breadcrumb?: { domain?: unknown };
  /** "high" keeps a record from programs outside, wherever it belongs. */
  sensitivity?: unknown;
  /** What `listMarks` said of the records that this one was made from. */
  madeFrom?: unknown;
  /** Memories have these, and keep `madeFrom` among the data. */
  type?: string;
  content?: string;
  data?: unknown;
};

export const PRIVATE = 'private';
export const projectMark = (id: string) => `project:${id}`;
export const graphMark = (id: string) => `graph:${id}`;
export const folderMark = (name: string) => `domain:${name}`;
export const keystoneMark = (id: string) => `keystone:${id}`;

const MARK = /^(?:private$|(?:project|graph|domain|keystone):)/;

/** All by which a record can be private, among other tags of it. */
export function* marksOf(record: MarkedRecord): Generator<string> {
  const { tags, projectId, breadcrumb, sensitivity, madeFrom, data } = record;
  if (tags) yield* tags;
  if (projectId) yield projectMark(String(projectId));
  if (breadcrumb) yield folderMark(textOf(breadcrumb.domain));
  if (isSensitive(sensitivity)) yield PRIVATE;
  yield* listOf(madeFrom).map(String);
  if (!data) return;
  const { madeFrom: sources, keystoneId } = recordOf(data);
  yield* listOf(sources).map(String);
  if (keystoneId) yield keystoneMark(String(keystoneId));
}

/**
 * What to write as `madeFrom` into a record that is made from these: it stays private for as long as they are, also when
 * they are gone.
 */
export function listMarks(records: Iterable<MarkedRecord>): string[] {
  const marks = Array.from(records, (record) => [...marksOf(record)]).flat();
  return [...new Set(marks)].filter((mark) => MARK.test(mark));
}

export function isSensitive(sensitivity: unknown): boolean {
  return String(sensitivity).toLowerCase() === 'high';
}
