import { isContinuation } from '#shared/chat/continuation.js';
import { BROKEN_NOTE, STOPPED_NOTE } from '#shared/chat/half-answer.js';
import { RUN_TAG } from '#shared/graph/roundtable-run.js';
import { isOwnName } from '#shared/memory/own-name.js';
import { withoutContext, withoutTime } from '#shared/memory/spoken-text.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { TURN_TAG, turnOf } from '#shared/memory/turn-tag.js';
import { isLongAnswer, readTurn, writeTurn } from '#shared/memory/turn-text.js';
import { cutText } from '#shared/texts/cut-text.js';
import { READ_OUTSIDE } from '#store/imports/imported.js';
import { FOR_USER } from '#store/privacy/marked-record.js';
import type { Repetition } from '#store/privacy/repeated-marks.js';
import type { StoredEntry } from '#store/records/memory-entry.js';
import { storeInTime } from '#store/store-in-time.js';
import { joinText } from '../../utils/models/chat/chat-messages.js';
import { isLocalModelId } from '../../utils/models/model-id/model-id.js';
import { hasReadOutside } from '../../utils/tools/consent/outside-texts.js';
import { openForgottenTurns } from '../forgotten-turns.js';
import type { MemoryServices } from '../pipeline-context.js';
import { threadTag } from '../thread-memory.js';

const MAX_USER_LENGTH = 2000;
/** Of a longer answer, memory has the beginning. */
export const MAX_ANSWER_LENGTH = 6000;

export type ConversationTurn = {
  userMessage: unknown;
  assistantMessage: string;
  provider: string;
  model?: string;
  projectId?: string | null;
  currentGraphId?: string | null;
  /** The conversation on the canvas; its branches share it. */
  threadId?: string;
  /** By which the canvas knows what belongs to this turn. */
  turnId?: string;
  /** Who wrote the message; the user, when it is not told. */
  actor?: string;
  /** The user stopped the answer, of which this is the beginning. */
  isStopped?: boolean;
  /** The answer broke off, and this is its beginning. */
  isBrokenOff?: boolean;
  /** The roundtable at which several models were asked the same. */
  run?: string;
  /** A tag for what may be answered anew: the answer takes the place of an earlier one with the same tag. */
  mark?: string;
};

type CaptureServices = Pick<MemoryServices, 'debugLog' | 'clock'> & {
  projectIndexUtils: Pick<MemoryServices['projectIndexUtils'], 'getProjectById'>;
  memoryManager: Parameters<typeof openForgottenTurns>[0] &
    Pick<
      MemoryServices['memoryManager'],
      'addMemory' | 'findRepetition' | 'indexMemoryNow' | 'replaceMemory' | 'search'
    >;
};

/** Keeps what was said in a chat as a memory. */
export function createTurnCapture(services: CaptureServices) {
  const { debugLog, memoryManager, projectIndexUtils, clock } = services;

  /** The answer is out by then: nobody waits for this, and it never rejects. */
  return function saveConversationTurn(turn: ConversationTurn): Promise<void> {
    const saidAtMs = clock.now();
    return storeInTime(() => save(turn, saidAtMs), {
      clock,
      onFailure: () => debugLog('[ConvCapture] turn not saved'),
    });
  };

  async function save(turn: ConversationTurn, saidAtMs: number): Promise<void> {
    // Also of a short answer: the window writes down its messages, which have to be as private.
    const repetition = await memoryManager.findRepetition({
      question: readUserText(turn),
      answer: turn.assistantMessage,
      isAskedByAi: !isOwnName(turn.actor),
      conversationId: turn.currentGraphId || undefined,
      turnId: turn.turnId,
    });
    if (!isLongAnswer(turn.assistantMessage)) return;
    const entry = await store(turn, repetition, saidAtMs);
    debugLog('[ConvCapture] turn saved');
    const { currentGraphId: graphId, turnId } = turn;
    if (graphId && turnId) await openForgottenTurns(memoryManager).settle(graphId, [turnId]);
    // So that vector search finds it now; the nightly run indexes what this could not.
    memoryManager.indexMemoryNow(entry).catch(() => debugLog('[ConvCapture] turn not indexed'));
  }

  async function store(
    turn: ConversationTurn,
    repetition: Repetition,
    saidAtMs: number,
  ): Promise<StoredEntry> {
    const {
      userMessage,
      assistantMessage,
      isStopped,
      isBrokenOff,
      projectId,
      currentGraphId: graphId,
      threadId,
      actor,
      run,
      mark,
    } = turn;
    const userText = readUserText(turn);
    const place = [`project:${projectId || 'global'}`, ...(graphId ? [`conversation:${graphId}`] : [])];
    const earlier = mark ? await findEarlier([mark, ...place], userText) : undefined;
    // A new synthesis belongs to the answers that it brings together.
    const sharedRun = tagValue(earlier?.tags, RUN_TAG) ?? run;
    const turnId = (earlier && turnOf(earlier)) ?? turn.turnId;
    const title = graphId ? (await findProjectName(projectId)) || graphId : undefined;
    const memory = {
      type: 'conversation',
      content: writeTurn(
        // A picture alone is said, too.
        userMessage === '' || isContinuation(userText)
          ? earlier && readTurn(earlier.content)?.user
          : userText,
        cutText(assistantMessage, MAX_ANSWER_LENGTH) +
          (isStopped ? STOPPED_NOTE : isBrokenOff ? BROKEN_NOTE : ''),
      ),
      ...(repetition.madeFrom.length > 0 && { data: repetition }),
      timestamp: earlier?.timestamp ?? new Date(saidAtMs).toISOString(),
      tags: [
        'source:kestrelbay',
        `provider:${providerOf(turn)}`,
        `model:${turn.model || 'unknown'}`,
        ...place,
        ...(graphId ? [`title:${title}`] : []),
        ...(threadId ? [threadTag(threadId)] : []),
        ...(actor ? [`actor:${actor}`] : []),
        ...(sharedRun ? [RUN_TAG + sharedRun] : []),
        ...(mark ? [mark] : []),
        ...(turnId ? [TURN_TAG + turnId] : []),
        // The canvas shows that the user keeps this answer from other programs, whatever it says now.
        ...(earlier?.tags?.includes(FOR_USER) ? [FOR_USER] : []),
        ...(hasReadOutside() ? [READ_OUTSIDE] : []),
      ],
    };
    // To delete the earlier one would delete the user's question with it.
    const { content, timestamp, tags } = memory;
    const change = { content, timestamp, data: repetition, newTags: tags };
    if (earlier && (await memoryManager.replaceMemory(earlier.id, change))) return { ...earlier, ...memory };
    return memoryManager.addMemory({
      ...memory,
      projectId: projectId || 'global',
      conversationId: graphId || undefined,
      conversationTitle: title,
    });
  }

  /** Models may answer "Yes" to many questions: only what was asked there is answered anew. Who asks may not know the question. */
  async function findEarlier([mark, ...place]: string[], userText: string): Promise<StoredEntry | undefined> {
    const marked = await memoryManager.search('', { tags: [mark!] });
    return marked.find(
      ({ tags, content }) =>
        place.every((tag) => tags?.includes(tag)) &&
        (userText === '' || readTurn(content)?.user === userText),
    );
  }

  async function findProjectName(projectId: ConversationTurn['projectId']): Promise<string | undefined> {
    if (!projectId) return undefined;
    const project = await projectIndexUtils.getProjectById(projectId).catch(() => null);
    return project?.name;
  }
}

function readUserText({ userMessage }: ConversationTurn): string {
  // Nobody has written the time, which the canvas sets before each message.
  return cutText(withoutTime(withoutContext(joinText(userMessage))), MAX_USER_LENGTH);
}

/** What ran on this machine must never look as if it had been sent to a provider. */
function providerOf({ provider, model }: ConversationTurn): string {
  return isLocalModelId(model) ? 'local' : provider || 'unknown';
}
