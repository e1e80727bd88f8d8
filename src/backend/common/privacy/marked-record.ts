import { createHash } from 'node:crypto';
import { shortenPath } from '#base/paths/short-path.js';
import { readSessionFolder } from '#shared/imports/session-records.js';
import { toNameForm } from '#shared/texts/same-name.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { learnedBy } from '../records/learned.js';
import { lastNameOf, toProjectKey } from './project-name.js';

/** A record of any store, with the fields that tell where it belongs. */
export type MarkedRecord = {
  /** Memories name their projects here. */
  tags?: readonly string[];
  projectId?: unknown;
  /** The graph, for what stands on a canvas. */
  graphId?: unknown;
  /** The folder, for a page of the notebook. */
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
/** The mark of what no program outside ever hears, even where it asks for sensitive things. */
export const FOR_USER = 'for-user';
/** Of a short answer of which nobody has noted what it repeats. What is made from it needs no such mark: it gets its own. */
export const UNNOTED = 'unnoted';
export const projectMark = (id: string) => `project:${id}`;
/** Agents have often named a project as its user does, or by the folder that they worked in. */
export const projectNameMark = (name: string) => `project-name:${toProjectKey(name)}`;
/** Tells the mark of a name that nobody is to read any more. */
export const hashMark = (mark: string) => createHash('sha256').update(mark).digest('hex');
export const graphMark = (id: string) => `graph:${id}`;
/** For talk that names no project: once its canvas is gone as well, nobody knows whose it was. */
export const talkMark = (graphId: string) => `talk:${graphId}`;
export const folderMark = (name: string) => `domain:${toNameForm(name)}`;
/** For records that are kept for long: by then, another folder may have got this one's name. */
export const folderIdMark = (id: string) => `folder:${id}`;
export const keystoneMark = (id: string) => `keystone:${id}`;
/** Of what a model noted in a conversation. It keeps nothing private: by it, the note goes when the conversation is deleted. */
export const notedInMark = (conversationId: string) => `noted-in:${conversationId}`;

const MARK = /^(?:private$|for-user$|(?:project|graph|talk|domain|folder|keystone|noted-in):)/;
/** Insights, and what models note for themselves, may be drawn from anything that the user has ever said. */
const TYPES_FOR_USER: ReadonlySet<string> = new Set(['daily_insight', 'self_note', 'reflection']);

/** All marks by which a record can be private. A memory's other tags are among them, and do no harm. */
export function* marksOf(record: MarkedRecord): Generator<string> {
  yield* listOwnMarks(record);
  yield* learnedBy(record).marks ?? [];
}

/** Without those that it has from the others of its exchange. */
export function* listOwnMarks(record: MarkedRecord): Generator<string> {
  const { type, tags, projectId, graphId, breadcrumb, sensitivity, madeFrom, data } = record;
  if (type && TYPES_FOR_USER.has(type)) yield FOR_USER;
  if (tags) yield* tags;
  if (projectId) yield projectMark(String(projectId));
  if (graphId) yield graphMark(String(graphId));
  if (breadcrumb) yield folderMark(textOf(breadcrumb.domain));
  if (isSensitive(sensitivity)) yield PRIVATE;
  yield* listOf(madeFrom).map(String);
  if (!data) return;
  const { madeFrom: sources, keystoneId } = recordOf(data);
  yield* listOf(sources).map(String);
  if (keystoneId) yield keystoneMark(String(keystoneId));
  const folder = readSessionFolder(record);
  if (folder) yield projectMark(shortenPath(folder));
}

/** By which a project is known that a record names in other words than its id. */
export function listNameMarks(mark: string): string[] {
  const beginning = projectMark('');
  if (!mark.startsWith(beginning)) return [];
  const name = mark.slice(beginning.length);
  return [name, lastNameOf(name)].map(projectNameMark);
}

/**
 * What to write as `madeFrom` into a record that is made from these: it stays private for as long as they are, also when
 * they are gone.
 */
export function listMarks(records: Iterable<MarkedRecord>): string[] {
  return pickMarks(Array.from(records, (record) => [...marksOf(record)]).flat());
}

/** Each one once, without the tags that are no marks. */
export function pickMarks(marks: Iterable<string>): string[] {
  return [...new Set(marks)].filter((mark) => MARK.test(mark));
}

/** Those conversations, as marks, in which a note was written, or what it was made from. */
export function listNotedIn({ madeFrom }: { madeFrom?: unknown }): string[] {
  return listOf(madeFrom)
    .map(String)
    .filter((mark) => mark.startsWith(notedInMark('')));
}

export function isSensitive(sensitivity: unknown): boolean {
  return String(sensitivity).toLowerCase() === 'high';
}
