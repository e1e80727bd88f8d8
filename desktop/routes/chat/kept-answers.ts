import { type Request, type Response, Router } from 'express';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import type { LostAnswer } from '#shared/chat/kept-answer.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { MAX_ANSWER_LENGTH } from '../../memory/capture/turn-capture.js';
import { readTurn } from '../../memory/turn-text.js';
import { forUserOnly } from '../../utils/system/http/for-user-only.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { startNdjson } from '../../utils/system/http/streams.js';

type Stream = ReturnType<typeof startNdjson>;

type KeptAnswer = { events: unknown[]; readers: Stream[]; isOver: boolean };

/** Windows ask for what they have lost as soon as they are open again; what came long ago is in memory. */
const MAX_ANSWERS = 30;
/** So much of a message tells it from others. */
const START_LENGTH = 100;

const CUT_NOTICE =
  'Kestrelbay closed before this answer was shown, and has kept only its beginning. Ask for the rest to read on.';

/** Answers go on without the window that has asked. When it is back, it is told of them from the beginning. */
export function createKeptAnswers({
  memoryManager,
}: {
  memoryManager: Pick<MemoryManager, 'getConversation'>;
}) {
  const answers = new Map<string, KeptAnswer>();

  /** Begins the stream of an answer, which is kept where the request names its turn. */
  function startAnswer(req: Request, res: Response): Stream {
    const stream = startNdjson(res);
    const turnId = textOf(recordOf(req.body).turnId);
    if (!turnId) return stream;
    const answer: KeptAnswer = { events: [], readers: [stream], isOver: false };
    answers.set(turnId, answer);
    for (const id of [...answers.keys()].slice(0, -MAX_ANSWERS)) answers.delete(id);
    return {
      ...stream,
      write(event: unknown) {
        answer.events.push(event);
        for (const reader of answer.readers) reader.write(event);
      },
      end() {
        answer.isOver = true;
        for (const reader of answer.readers) reader.end();
      },
    };
  }

  const router = Router();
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
    graphId,
    message,
    sentAt,
    shownLength,
  }: LostAnswer): Promise<ChatStreamEvent[] | null> {
    const start = message.slice(0, START_LENGTH).trim();
    if (!graphId || !start) return null;
    for (const { type, timestamp = '', content } of await memoryManager.getConversation(graphId)) {
      const turn = type === 'conversation' && timestamp > sentAt ? readTurn(content) : undefined;
      if (!turn?.user.startsWith(start)) continue;
      const text = turn.assistant;
      // A letter of two halves is never cut through.
      const isCut = text.length >= MAX_ANSWER_LENGTH - 1;
      if (isCut && shownLength >= text.length) return null;
      return [
        { type: 'assistantText', text },
        ...(isCut ? [{ type: 'assistantText', text: CUT_NOTICE, notice: true } as const] : []),
        { type: 'done', result: { text } },
      ];
    }
    return null;
  }

  return { startAnswer, router };
}

function readLostAnswer({ turnId, graphId, message, sentAt, shownLength }: JsonRecord): LostAnswer {
  return {
    turnId: textOf(turnId),
    graphId: textOf(graphId),
    message: textOf(message),
    sentAt: textOf(sentAt),
    shownLength: Number(shownLength) || 0,
  };
}
