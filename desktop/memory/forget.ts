import { createWorkSlices, filterInSlices } from '#base/processes/work-slices.js';
import { tagValue } from '#shared/memory/tag-value.js';
import type { ProjectEntry } from '#shared/projects/projects.js';
import { listOf, recordOf } from '#shared/values/unknown-values.js';
import { readSide } from '#store/exchanges/group-exchanges.js';
import { toLines } from '#store/exchanges/holds-text.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { graphMark, listOwnMarks, type MarkedRecord, projectMark } from '#store/privacy/marked-record.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { onceForList } from '#store/records/once-for-list.js';

/** The links between memories are none that anybody would count or miss. The others are the user's own: they are asked apart. */
const OTHER_TYPES: ReadonlySet<string> = new Set(['keystone', 'related_edge', 'timeline_event']);

type ProjectPlace = Pick<ProjectEntry, 'id'> & { primaryGraphId?: string | null };

/**
 * Tells whether a record belongs to the project, or was made from what was said there. An answer elsewhere that repeats some of
 * it keeps the same things private, and yet belongs to where it was given.
 */
export function createOriginFilter(project: ProjectPlace): (record: MarkedRecord) => boolean {
  const marks = new Set(listPlaceMarks(project));
  return (record) => [...listOriginMarks(record)].some((mark) => marks.has(mark));
}

function listPlaceMarks({ id, primaryGraphId }: ProjectPlace): string[] {
  return primaryGraphId ? [projectMark(id), graphMark(primaryGraphId)] : [projectMark(id)];
}

function listOriginMarks(record: MarkedRecord): Iterable<string> {
  const { tags, data } = record;
  const { madeFrom, repeats } = recordOf(data);
  const isSaid = Array.isArray(repeats) || tagValue(tags, 'speaker:') !== undefined;
  if (!isSaid) return listOwnMarks(record);
  if (tags && tagValue(tags, 'project:') !== undefined) return listOwnMarks({ tags });
  const repeated = new Set(listOf(repeats).flatMap((passage) => listOf(recordOf(passage).marks)));
  return listOwnMarks({
    ...record,
    data: { madeFrom: listOf(madeFrom).filter((mark) => !repeated.has(mark)) },
  });
}

/** What memory keeps of a project: all that was said in it, and what was made from that. An exchange comes once. */
export async function findProjectMemories(
  memoryManager: Pick<MemoryManager, 'getConversation' | 'getExchanges' | 'getMemories'>,
  project: ProjectPlace,
): Promise<StoredEntry[]> {
  const byPlace = await groupByPlace(await memoryManager.getMemories({ withDeleted: true }));
  const { primaryGraphId } = project;
  const talk = primaryGraphId ? await memoryManager.getConversation(primaryGraphId) : [];
  // Graph ids come back with names: what names another project was said there.
  const unnamed = talk.filter(({ type, tags }) => !OTHER_TYPES.has(type) && !tagValue(tags, 'project:'));
  const memories = new Set([
    ...listPlaceMarks(project).flatMap((place) => byPlace.get(place) ?? []),
    ...unnamed,
  ]);
  return (await memoryManager.getExchanges()).pickOnce([...memories]);
}

const PLACE = /^(?:project|graph):/;

/** Once for all projects, as thousands may be deleted one after another. */
const groupByPlace = onceForList(async (memories) => {
  const byPlace = new Map<string, StoredEntry[]>();
  const slices = createWorkSlices();
  for (const entry of memories) {
    if (slices.isOver()) await slices.next();
    if (OTHER_TYPES.has(entry.type)) continue;
    for (const mark of listOriginMarks(entry)) {
      if (!PLACE.test(mark)) continue;
      const others = byPlace.get(mark);
      if (others) others.push(entry);
      else byPlace.set(mark, [entry]);
    }
  }
  return byPlace;
});

/** Has answers and summaries that are still being written come too late to be remembered. */
export async function endProjectMemories(
  memoryManager: Pick<MemoryManager, 'endTags'>,
  { id, primaryGraphId }: ProjectPlace,
): Promise<void> {
  await memoryManager.endTags(
    projectMark(id),
    ...(primaryGraphId ? [`conversation:${primaryGraphId}`, `flow:graph:${primaryGraphId}`] : []),
  );
}

/**
 * Has early transcripts name their project, before it is deleted: afterwards nobody could tell that they are as private, and
 * a new project may get its graph's id.
 */
export async function nameProjectOfTalk(
  memoryManager: Pick<MemoryManager, 'addTagsBatch' | 'getConversation'>,
  { id, primaryGraphId }: ProjectPlace,
): Promise<void> {
  const talk = primaryGraphId ? await memoryManager.getConversation(primaryGraphId) : [];
  const unnamed = talk.filter(({ tags }) => tagValue(tags, 'project:') === undefined);
  await memoryManager.addTagsBatch(unnamed.map((entry) => ({ id: entry.id, tag: projectMark(id) })));
}

/**
 * Deletes a memory with every copy of what it says, wherever that lies. Answers how many memories are gone. Who deletes a "Yes"
 * means no other exchange in which it was said.
 */
export async function forgetMemory(
  memoryManager: Pick<MemoryManager, 'forgetEntries' | 'getExchanges' | 'getMemories' | 'getMemory'>,
  id: string,
): Promise<number> {
  const memory = await memoryManager.getMemory(id);
  if (!memory) return 0;
  const exchanges = await memoryManager.getExchanges();
  const { records } = exchanges.find(memory);
  const keys = new Set(records.map(keyOf));
  const said = new Set(records.flatMap(listSides));
  const alike = await filterInSlices(
    await memoryManager.getMemories({ withDeleted: true }),
    (entry) => keys.has(keyOf(entry)),
    { pauseMs: 0 },
  );
  const copies = alike.filter((entry) => {
    const { records: others } = exchanges.find(entry);
    const told = new Set(others.flatMap(listSides));
    // One may have more to it, such as what the model thought.
    return others.length === 1 || isWithin(told, said) || (said.size > 1 && isWithin(said, told));
  });
  return memoryManager.forgetEntries([id, ...copies.map((entry) => entry.id)]);
}

/** Two texts that begin alike for so long are the same. */
const KNOWN_LENGTH = 1500;

const isWithin = (part: ReadonlySet<string>, whole: ReadonlySet<string>) =>
  [...part].every((side) => whole.has(side));

const keyOf = ({ type, content }: StoredEntry) => `${type} ${content}`;

/** What was asked and answered in a record. Of a longer text, a whole turn may have only the beginning. */
const listSides = (record: StoredEntry) =>
  (['user', 'assistant'] as const).flatMap((side) => {
    const text = readSide(record, side);
    return text.trim() ? `${side} ${toLines(text).slice(0, KNOWN_LENGTH)}` : [];
  });
