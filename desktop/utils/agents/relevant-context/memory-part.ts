import type { DebugLog } from '#base/debug-log.js';
import { isSessionSummary, leaveOutFacts } from '#shared/imports/session-records.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { readTurn } from '#shared/memory/turn-text.js';
import { cutText } from '#shared/texts/cut-text.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { completeTalk } from '../../../memory/complete-talk.js';
import { findMemories } from '../../../memory/find-memories.js';
import type { Keystone } from '../../knowledge/keystones/keystone.js';
import { expandQuery, readKeystoneTokens } from './query-variants.js';

/** Search results carry no score; the field stands for readers that expect one. */
type Found = { content: string; score: null; timestamp: string | null };
type Gotcha = { content: string; category: string | null } & Partial<Found>;

const MAX_LENGTH = 300;
const MAX_SCANNED = 5;

type MemoryQuery = {
  memoryManager: MemoryManager;
  debugLog: DebugLog;
  query: string;
  max: number;
  /** Their copies among the memories are passed over. */
  outdated: Keystone[];
};

/** What the memories hold on a query, sorted by what it is good for. */
export async function searchMemories(asked: MemoryQuery) {
  const { memoryManager, debugLog, query, max, outdated } = asked;
  const memories: (Found & { type: string })[] = [];
  const decisions: Found[] = [];
  const gotchas: Gotcha[] = [];
  const seen = new Set(outdated.map(({ content }) => fingerprintOf(content)));
  const variants = expandQuery(query);

  for (const variant of variants) {
    const results = await findMemories(memoryManager, variant, { max })
      .then(({ found }) => completeTalk(memoryManager, found))
      .catch(() => {
        debugLog('[relevant-context] a memory search failed');
        return [];
      });
    for (const memory of results) {
      const { id, type, tags, timestamp } = memory;
      const said = leaveOutFacts(memory);
      // The summary of a short session tells no more than what was said there, and only one of them is told.
      const [kind, other] = isSessionSummary(memory) ? ['summary', 'talk'] : ['talk', 'summary'];
      const opening = fingerprintOf(
        kind === 'summary' ? said.split('\n', 1)[0]! : (readTurn(said)?.user ?? said),
      );
      const marks = [`id:${id}`, fingerprintOf(said)];
      if ([...marks, `${other} ${opening}`].some((mark) => seen.has(mark))) continue;
      for (const mark of [...marks, `${kind} ${opening}`]) seen.add(mark);
      const text = writeForModels(memory, said);
      const found = { content: cutText(text, MAX_LENGTH), score: null, timestamp: timestamp ?? null };
      if (type === 'keystone') {
        const category = tagValue(tags, 'category:')?.split(':')[0] ?? null;
        gotchas.push({ ...found, category });
      } else if (tags?.includes('decision')) decisions.push(found);
      else memories.push({ ...found, type: type || 'memory' });
    }
  }
  return { variants, memories, decisions, gotchas, isSeen: (text: string) => seen.has(fingerprintOf(text)) };
}

/** Keystones that hold a word of the query, but for those that the search has found. */
export function scanKeystones(
  keystones: Keystone[],
  query: string,
  isSeen: (text: string) => boolean,
): Gotcha[] {
  const tokens = readKeystoneTokens(query);
  return keystones
    .filter(
      ({ content }) => tokens.some((token) => content.toLowerCase().includes(token)) && !isSeen(content),
    )
    .slice(0, MAX_SCANNED)
    .map(({ content, category }) => ({ content: cutText(content, MAX_LENGTH), category: category ?? null }));
}

/** Texts that begin alike count as one. Never like an id, which has a mark before it. */
function fingerprintOf(text: string): string {
  return `text:${text.slice(0, 200).trim().toLowerCase()}`;
}
