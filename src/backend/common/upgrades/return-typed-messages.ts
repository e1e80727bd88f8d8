import { join } from 'node:path';
import { validatePathId } from '#base/paths/path-names.js';
import { filterInSlices } from '#base/processes/work-slices.js';
import { startOfProvenanceLine } from '#shared/chat/provenance-line.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { readTurn } from '#shared/memory/turn-text.js';
import { type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { GRAPH_FOLDERS } from '../graphs/graph-store.js';
import type { MemoryEntry } from '../records/memory-entry.js';
import type { StoreCore } from '../store-core.js';
import { runStoreJob } from '../workers/store-workers.js';

type ReturnOptions = {
  core: StoreCore;
  removeEmbeddings: (ids: string[]) => Promise<unknown>;
};

const ASSISTANT = 'lumora-orchestrator';
const LINE_START = startOfProvenanceLine(ASSISTANT);
const LINE_END = ']\n\n';
/** Of a longer message, the memory has the beginning. */
const MIN_CUT_LENGTH = 1500;
/** The second is who had written a message that was asked again. */
const WRONG_AUTHORS = [`actor:${ASSISTANT}`, 'actor:unknown-ai'];
/** Models have read it as the words of an AI, from which they learn nothing of the user. They are to read it again. */
const READ_TAGS = ['keystone-mined', 'idea-mined', 'timeline-scanned'];
const WRONG_TAGS = new Set<unknown>([...WRONG_AUTHORS, ...READ_TAGS]);

/**
 * What the user typed for several models at once, earlier versions remembered as the assistant's. Only the canvas tells who
 * wrote it, and what it no longer tells of stays hers.
 */
export async function returnTypedMessages({ core, removeEmbeddings }: ReturnOptions): Promise<void> {
  const records = await core.read();
  const signed = await filterInSlices(records.memories(), ({ type, tags, content }) => {
    return type === 'conversation' && tags?.some((tag) => WRONG_AUTHORS.includes(tag)) && readSigned(content);
  });
  for (const graphId of new Set(signed.map(graphOf))) {
    if (!validatePathId(graphId).ok) continue;
    const paths = GRAPH_FOLDERS.map((folder) => join(core.basePath, folder, `${graphId}.json`));
    const typed = await runStoreJob('listTypedMessages', paths);
    const turns = signed.filter(
      (turn) => graphOf(turn) === graphId && isAmong(typed, readSigned(turn.content)!),
    );
    const ids = new Set(turns.map(({ id }) => id));
    if (ids.size === 0) continue;
    // They were made from the line that names her as well. First, since afterwards no other start would know of them.
    await removeEmbeddings([...ids]).catch(() => {});
    for (const path of records.shardsWithIds(ids)) {
      await core.rewrite(path, (line) => (ids.has(textOf(line.id)) ? withoutAssistant(line) : line));
    }
  }
}

const graphOf = ({ tags }: MemoryEntry) => tagValue(tags, 'conversation:');

function isAmong(typed: readonly string[], message: string): boolean {
  const isCut = message.length >= MIN_CUT_LENGTH;
  return typed.some((text) => text === message || (isCut && text.startsWith(message)));
}

/** The message below the line that names the assistant as its author; undefined where there is none. */
function readSigned(content: string): string | undefined {
  const { user = '' } = readTurn(content) ?? {};
  const start = user.indexOf(LINE_START);
  const end = start < 0 ? -1 : user.indexOf(LINE_END, start);
  return end < 0 ? undefined : user.slice(end + LINE_END.length).trim();
}

function withoutAssistant(line: JsonRecord): JsonRecord {
  const content = textOf(line.content);
  if (readSigned(content) === undefined) return line;
  const start = content.indexOf(LINE_START);
  const end = content.indexOf(LINE_END, start) + LINE_END.length;
  return {
    ...line,
    content: content.slice(0, start) + content.slice(end),
    tags: listOf(line.tags).filter((tag) => !WRONG_TAGS.has(tag)),
  };
}
