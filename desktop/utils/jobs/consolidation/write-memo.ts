import { setTimeout as wait } from 'node:timers/promises';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { cutText, shortenText } from '#shared/texts/cut-text.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import { findOutsideOrigin, READ_OUTSIDE } from '#store/imports/imported.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { listMarks } from '#store/privacy/marked-record.js';
import { CONSOLIDATION_TAG, COVERAGE_REASON } from '#store/records/memo-links.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import type { RouteContext } from '../../../server/route-context.js';
import { requestWholeMemo } from '../../assistant/lumora-identity/request-memo.js';
import { NoTextError } from '../../models/model-policy/no-text-error.js';
import { isMemo } from './find-groups.js';

export type MemoStore = Pick<MemoryManager, 'addMemory' | 'flushBulkImport'>;

const PROJECT_TAG = 'project:';
const MAX_ENTRY_LENGTH = 500;
const MAX_PROMPT_LENGTH = 6000;
const MAX_TOLD_LENGTH = 100;
const LINKS_BETWEEN_PAUSES = 25;

const SYSTEM_PROMPT = `You are a consolidation assistant. Write a concise memo of the key ideas and decisions in what you are given: 5 to 12 short, information-dense bullets.

Avoid long quotations, and prefer synthesis to copying. An item that begins with a date tells of that time, which may lie long before the others: keep the date. End with a short "Why it matters" note.

Begin directly with the first bullet of substance, without a preamble or a restatement of the task.`;

/**
 * The first ones, as many as fit into one question. A memo covers no others: what the model has not read would be lost
 * to the summaries for good.
 */
export function takeReadable(entries: readonly StoredEntry[]): StoredEntry[] {
  let length = -1;
  const end = entries.findIndex((entry) => {
    length += 1 + writeLine(entry).length;
    return length > MAX_PROMPT_LENGTH;
  });
  return end < 0 ? [...entries] : entries.slice(0, Math.max(1, end));
}

/** About how many questions it takes until all are summed up: their order may change it by a few. */
export async function countQuestions(entries: readonly StoredEntry[], maxItems: number): Promise<number> {
  const slices = createWorkSlices();
  let count = 0;
  let items = maxItems;
  let length = 0;
  for (const entry of entries) {
    if (slices.isOver()) await slices.next();
    const added = 1 + writeLine(entry).length;
    if (items === maxItems || length + added > MAX_PROMPT_LENGTH) {
      count += 1;
      items = 0;
      length = -1;
    }
    items += 1;
    length += added;
  }
  return count;
}

/** Rejects when the model answers anything but a memo. */
export async function askForMemo(
  services: Pick<RouteContext, 'writeMemo'>,
  key: string,
  entries: readonly StoredEntry[],
  signal: AbortSignal,
) {
  const written = await requestWholeMemo(services, {
    system: SYSTEM_PROMPT,
    prompt: `Summarize the following ${entries.length} items (group ${key}).\n\n${entries.map(writeLine).join('\n')}`,
    feature: 'consolidation-memo',
    currentProjectId: findMainProject(entries),
    signal,
  });
  if (!written.memo) throw new NoTextError('empty', 'The model answered without a text');
  if (!isMemo(written.memo)) {
    const told = shortenText(written.memo, MAX_TOLD_LENGTH);
    throw new NoTextError('refused', `The model wrote no summary, but "${told}"`);
  }
  return written;
}

/** Stores a memo with its links to the memories that it sums up. Answers its id and the number of links. */
export async function storeMemo(
  { key, memo, entries }: { key: string; memo: string; entries: readonly StoredEntry[] },
  memoryManager: MemoStore,
): Promise<{ memoId: string; linkCount: number }> {
  // The middle of the month, which may still lie ahead.
  const timeMs = Math.min(Date.parse(`${key.slice(0, 7)}-15`), Date.now());
  const place = { projectId: findMainProject(entries), timestamp: new Date(timeMs).toISOString() };
  const { id: memoId } = await memoryManager.addMemory({
    type: 'memo',
    content: memo,
    tags: [
      ...[CONSOLIDATION_TAG, 'summary', `consolidated:${key}`, ...listProjectTags(entries)],
      ...(entries.some(findOutsideOrigin) ? [READ_OUTSIDE] : []),
    ],
    // Should the application end before the links are there, nothing is summed up twice.
    data: { coveredIds: entries.map(({ id }) => id), madeFrom: listMarks(entries) },
    ...place,
  });
  let linkCount = 0;
  for (const [index, { id: toId }] of entries.entries()) {
    const link = { fromId: memoId, toId, reason: COVERAGE_REASON, groupKey: key };
    await memoryManager
      .addMemory({
        type: 'related_edge',
        content: JSON.stringify(link),
        tags: ['related', CONSOLIDATION_TAG],
        bulkImport: true,
        ...place,
      })
      .then(
        () => {
          linkCount += 1;
        },
        // The memo serves without it as well.
        () => {},
      );
    if ((index + 1) % LINKS_BETWEEN_PAUSES === 0) await wait(5);
  }
  await memoryManager.flushBulkImport();
  return { memoId, linkCount };
}

/** The project of the first one comes first. Within a project, all stay in their order. */
export function orderByProject(entries: readonly StoredEntry[]): StoredEntry[] {
  const projectOf = ({ tags }: StoredEntry) => tagValue(tags, PROJECT_TAG);
  const places = new Map([...new Set(entries.map(projectOf))].map((project, place) => [project, place]));
  return entries.toSorted((a, b) => places.get(projectOf(a))! - places.get(projectOf(b))!);
}

function writeLine(entry: StoredEntry): string {
  return `- [${entry.type}] ${cutText(writeForModels(entry), MAX_ENTRY_LENGTH)}`;
}

/** The project that most of them belong to, the first one in a tie. */
function findMainProject(entries: readonly StoredEntry[]): string | undefined {
  return listProjectTags(entries)[0]?.slice(PROJECT_TAG.length);
}

/** All of them, the main one first: what is kept private of one project must not be read in the memo. */
function listProjectTags(entries: readonly StoredEntry[]): string[] {
  const counts = new Map<string, number>();
  for (const { tags } of entries) {
    const project = tagValue(tags, PROJECT_TAG);
    if (project) counts.set(project, (counts.get(project) ?? 0) + 1);
  }
  return [...counts].sort(([, a], [, b]) => b - a).map(([project]) => `${PROJECT_TAG}${project}`);
}
