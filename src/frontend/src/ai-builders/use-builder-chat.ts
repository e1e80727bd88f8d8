import { useState } from 'react';
import type { BuilderTurn } from '../../../shared/ai-builders.js';
import { errorMessage } from '../../../shared/records.js';
import { loadAnswer, reloadAnswers, useAnswer } from '../lib/use-answer.js';
import type { BuilderKind, ShownTurn } from './builder-kind.js';
import { playTurn } from './play-turn.js';

type StoredChat = { turns: BuilderTurn[] };

/** What is going on in one session and is not stored yet, or never will be. */
type LiveReply = { sessionId: string; turns: ShownTurn[]; abort: AbortController; isStreaming: boolean };

/** The open conversation with a builder. One message at a time is being answered, in whichever session. */
export function useBuilderChat(kind: BuilderKind, sessionId: string | null) {
  const address = (id: string) => `/api/${kind.path}/${encodeURIComponent(id)}`;
  const stored = useAnswer<StoredChat>(sessionId && address(sessionId));
  const [live, setLive] = useState<LiveReply | null>(null);

  /** Answers false when the message was not kept, so that the user can have it back. */
  async function send(message: string): Promise<boolean> {
    if (!sessionId || live?.isStreaming) return false;
    const abort = new AbortController();
    const user: ShownTurn = { type: 'user', content: message, timestamp: new Date().toISOString() };
    setLive({ sessionId, turns: [user], abort, isStreaming: true });
    const changeReply = (change: (reply: LiveReply) => LiveReply) =>
      setLive((reply) => (reply?.abort === abort ? change(reply) : reply));
    const show = (turn: ShownTurn) => changeReply((reply) => ({ ...reply, turns: [...reply.turns, turn] }));

    const before = countMessages(stored.data?.turns);
    try {
      await playTurn({ kind, sessionId, message, show, signal: abort.signal });
    } catch (error) {
      if (!abort.signal.aborted) {
        console.error('[AiBuilder] Error sending message:', error);
        show({ type: 'error', error: errorMessage(error), timestamp: new Date().toISOString() });
      }
    }
    const kept = await loadAnswer<StoredChat>(address(sessionId)).catch(() => null);
    // What is stored comes from there now; why something failed is known here only.
    changeReply((reply) => ({
      ...reply,
      turns: kept ? reply.turns.filter(({ type }) => type === 'error') : reply.turns,
      isStreaming: false,
    }));
    void reloadAnswers(`/api/${kind.path}/list`);
    return !kept || countMessages(kept.turns) > before;
  }

  /** For a session that is deleted: whatever is still being written there is not wanted any more. */
  function drop(deletedId: string): void {
    if (live?.sessionId !== deletedId) return;
    live.abort.abort();
    setLive(null);
  }

  const liveTurns = live?.sessionId === sessionId ? live.turns : [];
  return {
    turns: [...(stored.data?.turns ?? []), ...liveTurns],
    error: stored.data ? null : stored.error,
    isLoading: stored.isLoading,
    reload: stored.reload,
    /** Whether this session is the one that is being answered. */
    isThinking: live?.isStreaming === true && live.sessionId === sessionId,
    isBusy: live?.isStreaming === true,
    send,
    drop,
  };
}

function countMessages(turns: BuilderTurn[] = []): number {
  return turns.filter(({ type }) => type === 'user').length;
}
