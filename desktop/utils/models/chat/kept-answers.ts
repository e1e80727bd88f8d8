import { type Request, type Response, Router } from 'express';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { LostAnswer } from '#shared/chat/kept-answer.js';
import { type RoundtableEvent, RUN_TAG } from '#shared/graph/roundtable-run.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { turnOf } from '#shared/memory/turn-tag.js';
import { readAnswer } from '#shared/memory/turn-text.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isWholeTurn } from '#store/exchanges/group-exchanges.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { MAX_ANSWER_LENGTH } from '../../../memory/capture/turn-capture.js';
import { watchDeletion } from '../../../memory/watch-deletion.js';
import { forUserOnly } from '../../system/http/for-user-only.js';
import { Refusal } from '../../system/http/refusal.js';
import { startNdjson } from '../../system/http/streams.js';

type Stream = ReturnType<typeof startNdjson>;

type AnswerStream = Stream & {
  /** Aborted when the caller leaves before the end, or stops the answer. */
  signal: AbortSignal;
  /** The caller wants the words while the model writes them, too: as `text-piece` events. */
  wantsPieces: boolean;
  /** Aborted when the user stops the answer, or deletes its conversation. Who only leaves has it go on. */
  stop: AbortSignal;
  /** Aborted when nobody will read the rest: it was stopped, or its caller has left and cannot come back. */
  abandoned: AbortSignal;
  /** Whether an error was told: what the model has said is only the beginning of an answer then. */
  hasFailed: () => boolean;
};

type AnswerEvent = ChatStreamEvent | RoundtableEvent;

type KeptAnswer = { events: AnswerEvent[]; readers: Stream[]; isOver: boolean };

/** Windows ask for what they have lost as soon as they are open again; what came long ago is in memory. */
const MAX_ANSWERS = 30;

const CUT_NOTICE =
  'Kestrelbay closed before this answer was shown, and has kept only its beginning. Ask for the rest to read on.';

export type KeptAnswers = ReturnType<typeof createKeptAnswers>;

/** Answers go on without the window that has asked. When it is back, it is told of them from the beginning. */
export function createKeptAnswers({
  memoryManager,
}: {
  memoryManager: Pick<MemoryManager, 'getConversation' | 'onDeleted'>;
}) {
  const answers = new Map<string, KeptAnswer>();
  const stops = new Map<string, AbortController>();

  /** Begins the stream of an answer, which is kept where the request names its turn. */
  function startAnswer(req: Request, res: Response): AnswerStream {
    const { turnId: givenId, currentGraphId, wantsPieces } = recordOf(req.body);
    const turnId = textOf(givenId);
    const writer = startNdjson(res);
    const { deleted, stopWatching } = watchDeletion(memoryManager, textOf(currentGraphId));
    const stopByUser = turnId ? findStop(turnId).signal : undefined;
    const stop = stopByUser ? AbortSignal.any([stopByUser, deleted]) : deleted;
    const signal = AbortSignal.any([writer.signal, stop]);
    const abandoned = turnId ? stop : signal;
    const answer: KeptAnswer = { events: [], readers: [writer], isOver: false };
    if (turnId) answers.set(turnId, answer);
    forgetOldest(answers);
    return {
      ...writer,
      signal,
      stop,
      abandoned,
      wantsPieces: wantsPieces === true,
      hasFailed: () => answer.events.some(({ type }) => type === 'error'),
      write(event: unknown) {
        // Only the routes' own events come here.
        keepEvent(answer.events, event as AnswerEvent);
        for (const reader of answer.readers) reader.write(event);
      },
      end() {
        answer.isOver = true;
        stopWatching();
        for (const reader of answer.readers) reader.end();
        // Both hold on to the whole request, with all its pictures.
        answer.readers = [];
        if (stops.get(turnId)?.signal === stopByUser) stops.delete(turnId);
      },
    };
  }

  /** The user may stop an answer before its request has come this far. */
  function findStop(turnId: string): AbortController {
    const stop = stops.get(turnId) ?? new AbortController();
    stops.set(turnId, stop);
    forgetOldest(stops);
    return stop;
  }

  const router = Router();
  router.post('/chat/answers/stop', forUserOnly, ({ body }, res) => {
    const turnId = textOf(recordOf(body).turnId);
    if (!turnId) throw new Refusal(400, 'turnId required');
    findStop(turnId).abort();
    res.json({ success: true });
  });
  router.post('/chat/answers', forUserOnly, async ({ body }, res) => {
    const lost = readLostAnswer(recordOf(body));
    const answer = answers.get(lost.turnId);
    const events = answer?.events ?? (await findInMemory(lost));
    if (!events) throw new Refusal(404, 'There is no such answer');
    const stream = startNdjson(res);
    for (const event of events) stream.write(event);
    if (answer && !answer.isOver) answer.readers.push(stream);
    else stream.end();
  });

  /** The application has ended since. */
  async function findInMemory({
    turnId,
    graphId,
    shownLength,
  }: LostAnswer): Promise<ChatStreamEvent[] | null> {
    const said = graphId ? await memoryManager.getConversation(graphId) : [];
    const turn = said.find((entry) => isWholeTurn(entry) && turnOf(entry) === turnId);
    // Of a roundtable, memory has the answers one by one, and none of them is the whole.
    if (!turn || tagValue(turn.tags, RUN_TAG)) return null;
    const text = readAnswer(turn.content) ?? '';
    // A letter of two halves is never cut through.
    const isCut = text.length >= MAX_ANSWER_LENGTH - 1;
    if (isCut && shownLength >= text.length) return null;
    return [
      { type: 'assistantText', text },
      ...(isCut ? [{ type: 'assistantText', text: CUT_NOTICE, notice: true } as const] : []),
      { type: 'done', result: { text } },
    ];
  }

  return { startAnswer, router };
}

/** Who comes later reads what was said so far at once, and the whole text of a step in place of its pieces. */
function keepEvent(events: AnswerEvent[], event: AnswerEvent): void {
  const speaker = speakerOf(event);
  const index = events.findLastIndex((each) => each.type === 'text-piece' && speakerOf(each) === speaker);
  const piece = events[index];
  if (piece?.type === 'text-piece' && event.type === 'text-piece') {
    events[index] = { ...piece, text: piece.text + event.text };
    return;
  }
  if (piece && isWholeText(event)) events.splice(index, 1);
  events.push(event);
}

function isWholeText(event: AnswerEvent): boolean {
  return event.type === 'model' || (event.type === 'assistantText' && !event.notice);
}

/** At a roundtable, several write at once. */
function speakerOf(event: AnswerEvent): string | undefined {
  if (event.type === 'model') return event.result.provider;
  return 'speaker' in event ? event.speaker : undefined;
}

function forgetOldest(kept: Map<string, unknown>): void {
  for (const id of [...kept.keys()].slice(0, -MAX_ANSWERS)) kept.delete(id);
}

function readLostAnswer({ turnId, graphId, shownLength }: JsonRecord): LostAnswer {
  return {
    turnId: textOf(turnId),
    graphId: textOf(graphId),
    shownLength: Number(shownLength) || 0,
  };
}
