import { isContinuation } from '#shared/chat/continuation.js';
import { dateOfEvent } from '#shared/memory/date-of-event.js';
import { readTurn } from '#shared/memory/turn-text.js';
import { estimateTokens } from '#shared/models/estimate-tokens.js';
import { cutText, cutTextStart } from '#shared/texts/cut-text.js';
import { isAsLongAs } from '#shared/texts/is-as-long-as.js';
import { toLine } from '#shared/texts/to-line.js';
import type { FoundMemory } from '#store/search/search-memories.js';
import { readQueryWords } from '#store/words/query-words.js';
import { createPiece, type Layer, noteQuoted } from '../bundle/pieces.js';
import type { MemoryServices } from '../pipeline-context.js';
import { findAskedTime, isWithin, type TimeSpan, toFilters } from './asked-time.js';
import { createEchoTest } from './echo.js';
import { createHypothesisWriter } from './hypotheses.js';
import { writeMemoryLine } from './memory-line.js';
import { findNamedChats } from './named-chats.js';
import { rankTurns } from './ranked-turns.js';
import { type RecallSettings, readRecallSettings } from './recall-settings.js';
import { createTakenBackTest } from './taken-back.js';
import { findTalkOfTime } from './talk-of-time.js';
import { asksForTimeAlone } from './time-alone.js';
import { createVainTest } from './vain-questions.js';
import { putOldVersionsLast } from './versions.js';

const MIN_MESSAGE_LENGTH = 8;
/** Whole books are pasted into chats. What is asked of them stands before or after them. */
const MAX_MESSAGE_LENGTH = 20_000;
const MIN_MEMORY_LENGTH = 20;
/** A turn is found up to three times, by itself and by its messages. */
const MAX_SIMILAR = 50;
/** A question that is often asked fills the first places by itself. */
const MAX_SHARING_WORDS = 40;
const MAX_FOLLOW_UP_WORDS = 2;
const MAX_EARLIER_LENGTH = 500;
const YEAR = /\b(?:19|20)\d\d\b/;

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

  return async function relevantMemories(request) {
    const { userMessage = '', previousMessage = '', isLocal = false } = request;
    const settings = readRecallSettings(settingsManager.getSettings().crossConversationMemory);
    const message = withoutMiddle(userMessage.trim());
    if (!settings.enabled || !isAsLongAs(MIN_MESSAGE_LENGTH, message) || isContinuation(message)) {
      return undefined;
    }
    const isRecallTurn = settings.hyde && RECALL_INTENT.test(message);
    const guessing = isRecallTurn ? hypothesesWithin(message, isLocal, settings.hydeTimeoutMs) : [];
    // The model takes its time, so the search for the message itself runs meanwhile.
    const byWords = [await findSharing(message)];
    const similar = await findSimilar(message);
    const earlier = goesOn(message, previousMessage) ? cutText(previousMessage, MAX_EARLIER_LENGTH) : '';
    if (earlier) {
      const continued = await findSharing(`${earlier} ${message}`);
      // What was just spoken of shares most of both messages, and not only their rarest words.
      byWords.push(continued.sort((a, b) => b.__score - a.__score));
    }
    const hypotheses = await guessing;
    for (const hypothesis of hypotheses) similar.push(...(await findSimilar(hypothesis)));

    const askedTime = findAskedTime(message, new Date(clock.now()));
    const isTelling = createTellingTest(message, earlier);
    const isTakenBack = createTakenBackTest(request);
    const isMeant = (whole: FoundMemory) => isTelling(whole) && !isTakenBack(whole);
    const ranked = await rankTurns(
      message,
      { byWords, byMeaning: similar, named: await findNamedChats(memoryManager, message) },
      {
        memoryManager,
        askedTime,
        choose: (whole) => (isMeant(whole) ? whole : undefined),
        threshold: settings.threshold,
      },
    );
    const found = ranked.map(({ memory }) => memory);
    const ofTime =
      askedTime && asksForTimeAlone(message)
        ? await findOfTime(askedTime, { found, message, max: settings.maxItems })
        : [];
    const told = ofTime.filter(isMeant);
    const memories = told.length > 0 ? told : putOldVersionsLast(found, message, askedTime);
    const { lines, ids } = pickLines(memories, message, settings);
    if (lines.length === 0) return undefined;

    const note = hypotheses.length > 0 ? `, HyDE×${hypotheses.length}` : ', HyDE-skipped';
    const piece = createPiece(
      'relevantMemories',
      `cross-conversation recall (${lines.length} items ≥ ${settings.threshold}${isRecallTurn ? note : ''})`,
      [HEADING, ...lines].join('\n'),
    );
    return noteQuoted(piece, ids);
  };

  function findSharing(text: string) {
    return memoryManager.wordSearch(text, { max: MAX_SHARING_WORDS });
  }

  /** Without the language model, and before it has read the memories, words have to do. */
  async function findSimilar(text: string): Promise<FoundMemory[]> {
    const found = await memoryManager.vectorSearch(text, MAX_SIMILAR).catch(() => []);
    return found.length > 0 ? found : memoryManager.wordSearch(text, { max: MAX_SIMILAR });
  }

  /** What was said then, behind what tells of it, perhaps years later: "We moved here in October 2018". */
  async function findOfTime(
    time: TimeSpan,
    { found, message, max }: { found: readonly FoundMemory[]; message: string; max: number },
  ): Promise<FoundMemory[]> {
    // A year alone stands in many texts, and a month has one in each year.
    const isNamed = YEAR.test(message) && readQueryWords(message).length > 1;
    const isTellingOf = (memory: FoundMemory) =>
      (isNamed && memory.__score === 1) || (dateOfEvent(memory) && isWithin(time, memory));
    const telling = found.filter(isTellingOf).slice(0, 1);
    const options = { ...toFilters(time), max: max - telling.length };
    const talk = await findTalkOfTime(memoryManager, options);
    if (talk.length === 0) return [];
    const others = talk.filter(({ id }) => id !== telling[0]?.id);
    return [...telling, ...others.map((memory) => ({ ...memory, __score: 1 }))];
  }

  /** A late answer is dropped: the user waits for this. */
  function hypothesesWithin(message: string, isLocal: boolean, timeoutMs: number): Promise<string[]> {
    return new Promise((resolve) => {
      const late = new AbortController();
      const cancel = clock.after(timeoutMs, () => {
        late.abort();
        resolve([]);
      });
      void generateHydeHypotheses(message, isLocal, late.signal).then((hypotheses) => {
        cancel();
        resolve(hypotheses);
      });
    });
  }

  function pickLines(
    memories: FoundMemory[],
    message: string,
    { maxItems, tokenBudget }: RecallSettings,
  ): { lines: string[]; ids: string[] } {
    const lines: string[] = [];
    const ids: string[] = [];
    let tokens = 0;
    for (const memory of memories) {
      if (lines.length >= maxItems) break;
      const line = writeMemoryLine(memory, message, clock.now());
      tokens += estimateTokens(line);
      if (tokens > tokenBudget) break;
      lines.push(line);
      ids.push(memory.id);
    }
    return { lines, ids };
  }
}

function withoutMiddle(message: string): string {
  if (message.length <= MAX_MESSAGE_LENGTH) return message;
  const half = MAX_MESSAGE_LENGTH / 2;
  return `${cutText(message, half)}\n${cutTextStart(message, half)}`;
}

/** "How thick was it again?" says too little by itself of what it is about. */
function goesOn(message: string, previousMessage: string): boolean {
  return !isContinuation(previousMessage) && readQueryWords(message).length <= MAX_FOLLOW_UP_WORDS;
}

/** Tells the memories that say more than the message itself, and than the conversation that it stands in. */
function createTellingTest(message: string, earlier: string): (memory: FoundMemory) => boolean {
  const isEcho = createEchoTest(message);
  const isInVain = createVainTest(message);
  const said = toLine(earlier);
  return ({ type, content }) => {
    const text = toLine(cutText(content, MAX_MESSAGE_LENGTH));
    if (PASSED_OVER_TYPES.has(type.toLowerCase()) || !isAsLongAs(MIN_MEMORY_LENGTH, text)) return false;
    if (isInVain(content)) return false;
    // Whoever asks the same again wants the answer.
    return !isEcho(readTurn(content)?.assistant || text) && !(said && text.includes(said));
  };
}
