import { isArchived, type StoredEntry, tagValue } from '../../../src/backend/common/memory-entry.js';
import type { FoundMemory } from '../../../src/backend/common/search-memories.js';
import { createPiece, estimateTokens, type Layer } from '../bundle/pieces.js';
import type { MemoryServices } from '../pipeline-context.js';
import { createEchoTest } from './echo.js';
import { createHypothesisWriter } from './hypotheses.js';
import { SNIPPET_LENGTH, writeMemoryLine } from './memory-line.js';
import { type RecallSettings, readRecallSettings } from './recall-settings.js';

type ScoredMemory = { memory: FoundMemory; score: number };
type TellingTest = (memory: FoundMemory) => boolean;

const MIN_MESSAGE_LENGTH = 8;
const MIN_MEMORY_LENGTH = 20;
/** A question that is often asked fills the first places by itself. */
const WORD_SEARCH_FACTOR = 10;
/** So much of a message tells it from others. */
const MESSAGE_START_LENGTH = 100;

/** A link between two memories says nothing by itself; the others have layers of their own. */
const PASSED_OVER_TYPES: ReadonlySet<string> = new Set(['related_edge', 'keystone', 'self_note']);

/** Turns of phrase that ask for something from an earlier conversation. */
const RECALL_INTENT =
  /\b(do you (remember|recall)|remember (when|the|that|our|we)|recall (when|the|that)|we (made|built|created|wrote|discussed|talked|explored|sketched|designed)|in (another|that other|a (?:different|past|previous)) project|other project|last time|earlier we|what was (that|the)|that (thing|svg|diagram|sketch|note|doc|idea) (we|i))\b/i;

const HEADING =
  '## Relevant memories from earlier\nDated snapshots of PAST conversations, semantically related to the user\'s current message and recalled automatically (you did NOT need to search for these). Use them for continuity — but they describe a moment in the past, NOT necessarily the current state. A conclusion recorded here ("X is missing", "we decided Y"), especially a recent one about in-progress work, may have changed since: reference it as "as of [date]…" and confirm with a tool (memory-search / read_memory) before stating it as CURRENTLY true. Each item shows how long ago it was recorded — weight that. A line ending in "…" is truncated and carries a ⟨id: …⟩ handle; call read_memory with that id for the full text rather than re-searching.';

/** Brings what earlier conversations say about the current message. */
export function createRecallLayer(services: MemoryServices): Layer {
  const { memoryManager, settingsManager, clock } = services;
  const generateHydeHypotheses = createHypothesisWriter(services);

  return async function relevantMemories({ userMessage = '' }) {
    const settings = readRecallSettings(settingsManager.getSettings().crossConversationMemory);
    const message = userMessage.trim();
    if (!settings.enabled || message.length < MIN_MESSAGE_LENGTH) return undefined;
    const isRecallTurn = settings.hyde && RECALL_INTENT.test(message);
    const guessing = isRecallTurn ? hypothesesWithin(message, settings.hydeTimeoutMs) : [];
    // The model takes its time, so the search for the message itself runs meanwhile.
    const isTelling = createTellingTest(message);
    const found = await findRelated(message, isTelling, settings);
    const hypotheses = await guessing;
    for (const hypothesis of hypotheses) found.push(...(await findRelated(hypothesis, isTelling, settings)));

    const memories = uniteBest(found);
    const lines = pickLines(memories, await findTurns(memories), isTelling, settings);
    if (lines.length === 0) return undefined;

    const note = hypotheses.length > 0 ? `, HyDE×${hypotheses.length}` : ', HyDE-skipped';
    return createPiece(
      'relevantMemories',
      `cross-conversation recall (${lines.length} items ≥ ${settings.threshold}${isRecallTurn ? note : ''})`,
      [HEADING, ...lines].join('\n'),
    );
  };

  /**
   * Words take over where meaning finds nothing to tell: without the language model, and for memories that are older
   * than it and have no vectors.
   */
  async function findRelated(
    text: string,
    isTelling: TellingTest,
    { maxItems, threshold }: RecallSettings,
  ): Promise<FoundMemory[]> {
    const count = Math.max(4 * maxItems, 12);
    const similar = await memoryManager.vectorSearch(text, count).catch(() => []);
    const isAnswered = similar.some((memory) => memory.__score >= threshold && isTelling(memory));
    return isAnswered ? similar : memoryManager.wordSearch(text, { max: WORD_SEARCH_FACTOR * count });
  }

  /** A late answer is dropped: the user waits for this. */
  function hypothesesWithin(message: string, timeoutMs: number): Promise<string[]> {
    return new Promise((resolve) => {
      const cancel = clock.after(timeoutMs, () => resolve([]));
      void generateHydeHypotheses(message).then((hypotheses) => {
        cancel();
        resolve(hypotheses);
      });
    });
  }

  /** The whole turns of the conversations that any of the messages found belongs to. */
  async function findTurns(memories: ScoredMemory[]): Promise<StoredEntry[]> {
    const messages = memories.filter(({ memory }) => memory.type === 'chat');
    const conversations = new Set(messages.flatMap(({ memory }) => conversationOf(memory) ?? []));
    if (conversations.size === 0) return [];
    return (await memoryManager.getMemories()).filter(
      (entry) =>
        entry.type === 'conversation' && conversations.has(conversationOf(entry) ?? '') && !isArchived(entry),
    );
  }

  function pickLines(
    memories: ScoredMemory[],
    turns: StoredEntry[],
    isTelling: TellingTest,
    { threshold, maxItems, tokenBudget }: RecallSettings,
  ): string[] {
    const lines = new Map<string, string>();
    let tokens = 0;
    for (const { memory, score } of memories) {
      if (score < threshold || lines.size >= maxItems) break;
      if (!isTelling(memory)) continue;
      const told = turns.find((turn) => isMessageOf(memory, turn) && isTelling(turn)) ?? memory;
      if (lines.has(told.id)) continue;
      const line = writeMemoryLine(told, toOneLine(told.content), score, clock.now());
      tokens += estimateTokens(line);
      if (tokens > tokenBudget) break;
      lines.set(told.id, line);
    }
    return [...lines.values()];
  }
}

/** Tells the memories that say more than the message itself. */
function createTellingTest(message: string): TellingTest {
  const isEcho = createEchoTest(message);
  return ({ type, content }) => {
    const text = toOneLine(content);
    return !PASSED_OVER_TYPES.has(type.toLowerCase()) && text.length >= MIN_MEMORY_LENGTH && !isEcho(text);
  };
}

/**
 * The canvas has each turn stored as a whole, and its messages once more by themselves. Only the whole tells what the
 * answer to a question was, so it takes the place of its messages where it shows them.
 */
function isMessageOf(memory: FoundMemory, turn: StoredEntry): boolean {
  return (
    memory.type === 'chat' &&
    conversationOf(memory) === conversationOf(turn) &&
    turn.content.slice(0, SNIPPET_LENGTH).includes(memory.content.slice(0, MESSAGE_START_LENGTH).trim())
  );
}

function conversationOf({ tags }: FoundMemory): string | undefined {
  return tagValue(tags, 'conversation:');
}

function toOneLine(text: string): string {
  return text.replaceAll(/\s+/g, ' ').trim();
}

/** Each memory once, with its best score, best first. */
function uniteBest(found: FoundMemory[]): ScoredMemory[] {
  const best = new Map<string, ScoredMemory>();
  for (const memory of found) {
    const { id, __score: score = 0 } = memory;
    const known = best.get(id);
    if (!known || score > known.score) best.set(id, { memory, score });
  }
  return [...best.values()].sort((a, b) => b.score - a.score);
}
