/*
 * Guesses which file a memory record came from and gives its index in the list. It tries the
 * cheapest evidence first: the file's name, then a piece of the record's text, then the nearest
 * time. The inner steps say -1 for no match, but the search as a whole ends with an index, which
 * is 0 for an empty list too, so callers must check for that themselves.
 */
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import type { SourceFile } from '#shared/memory/memory-sources.js';
import { tagValue } from '#shared/memory/tag-value.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { loadProjects } from '../../projects/project-list.js';
import { logExplorer } from '../log-explorer.js';
import { contentPathOf, type SourceRay } from '../sources/memory-source.js';

const MIN_CONTENT_LENGTH = 30;
const SNIPPET_LENGTH = 100;
const MIN_SNIPPET_LENGTH = 20;
/** A folder may hold thousands, and the user does not wait for a mark in the scene. */
const MAX_FILES_READ = 300;

/** Which of a subfolder's files most likely holds the record. */
export async function matchRecordToFile(
  files: readonly SourceFile[],
  record: MemoryRecord,
  ray: SourceRay,
  signal?: AbortSignal,
): Promise<number> {
  if (files.length === 0) return 0;
  const keys = ray.subfolder === 'source' ? await listGraphKeys(record) : [];
  // The conversation comes before the project and the record's own id last, so the first key that
  // names a file wins. Missing keys are skipped.
  for (const key of [...keys, record.id]) {
    const named = key ? files.findIndex(({ name }) => isNamed(name, key.toLowerCase())) : -1;
    if (named >= 0) return named;
  }
  const holding = await findByContent(files, record.content, ray, signal);
  return holding >= 0 ? holding : findByTime(files, record.timestamp);
}

function isNamed(name: string, key: string): boolean {
  const whole = name.toLowerCase();
  // Expects the key in lower case already. Only the last extension is dropped, so "A.b.json"
  // answers to "a.b" and to "a.b.json".
  return whole === key || whole.replace(/\.[^.]*$/, '') === key;
}

/** A graph's file is named after the graph, which the record knows by its conversation or its project. */
async function listGraphKeys({ tags }: MemoryRecord): Promise<(string | undefined)[]> {
  const projectId = tagValue(tags, 'project:');
  const conversationId = tagValue(tags, 'conversation:');
  if (!projectId || projectId === 'global') return [conversationId];
  // Without the projects the search can still go on with the conversation's id, so a failure
  // counts as an empty list.
  const projects = await loadProjects().catch((): ProjectEntry[] => []);
  return [conversationId, projects.find(({ id }) => id === projectId)?.primaryGraphId];
}

async function findByContent(
  files: readonly SourceFile[],
  content: string,
  ray: SourceRay,
  signal?: AbortSignal,
): Promise<number> {
  if (content.length < MIN_CONTENT_LENGTH) return -1;
  const text = normalize(content);
  // Past a heading or greeting that many texts share.
  const start = Math.min(40, Math.floor(0.2 * text.length));
  // A normalized text of 100 letters is cut from 20 to its end, one of 500 letters from 40 to 140.
  const snippet = text.slice(start, start + SNIPPET_LENGTH).trim();
  if (snippet.length < MIN_SNIPPET_LENGTH) return -1;
  for (const [index, { name }] of files.slice(0, MAX_FILES_READ).entries()) {
    // An abort during a fetch is swallowed by the catch below, and it is this check that raises it
    // before the next file is read.
    signal?.throwIfAborted();
    const response = await fetch(contentPathOf(ray, name), { signal }).catch(() => null);
    // A file that cannot be read counts as empty, which no snippet matches, so the search moves
    // on.
    const stored = response?.ok ? await response.text().catch(() => '') : '';
    if (!normalize(stored).includes(snippet)) continue;
    logExplorer(`Content match: file[${index}] "${name}" contains snippet`);
    return index;
  }
  logExplorer('Content match: no file matched snippet:', snippet.slice(0, 50));
  return -1;
}

/**
 * Record and file must both pass through this to be comparable. Escaped breaks go first: were the
 * backslash dropped before them, a stray "n" would stick to the next word.
 */
function normalize(text: string): string {
  return (
    text
      // As JSON writes line breaks and tabs.
      .replace(/\\[nrt]/g, ' ')
      .replace(/[^\p{L}\p{N}\s]/gu, '')
      .replace(/\s+/g, ' ')
      .toLowerCase()
      .trim()
  );
}

function findByTime(files: readonly SourceFile[], timestamp: string | undefined): number {
  // Without a valid time this is NaN, no distance compares as smaller, and the first file is
  // given. Of two files equally near, the earlier in the list wins.
  const wanted = Date.parse(timestamp ?? '');
  let nearest = { index: 0, distance: Number.POSITIVE_INFINITY };
  for (const [index, { lastTimestamp, modified }] of files.entries()) {
    const distance = Math.abs(Date.parse(lastTimestamp ?? modified) - wanted);
    if (distance < nearest.distance) nearest = { index, distance };
  }
  return nearest.index;
}
