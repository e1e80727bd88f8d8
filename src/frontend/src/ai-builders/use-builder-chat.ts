import { create } from 'zustand';
import { useKeptText } from '#lib/forms/use-form.js';
import { withStreamSlot } from '#lib/server/stream-slots.js';
import { loadAnswer, reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { announce } from '#lib/window/announce.js';
import type { BuilderChatAnswer, BuilderTurn } from '#shared/graph/ai-builders.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { BuilderKind, ShownTurn } from './builder-kind.js';
import { playTurn } from './play-turn.js';

/** What is going on in one session and is not stored yet, or never will be. */
type LiveReply = {
  sessionId: string;
  turns: ShownTurn[];
  /** How many stored turns come before the reply. The others are its own, and shown from here until it ends. */
  turnsBefore?: number;
  abort: AbortController;
  isStreaming: boolean;
};

/** The replies on their way, by their builders' paths. Each takes minutes, and goes on when the user is elsewhere. */
const useReplies = create<Record<string, LiveReply | undefined>>(() => ({}));

/** The open conversation with a builder. One message at a time is being answered, in whichever session. */
export function useBuilderChat(kind: BuilderKind, sessionId: string | null) {
  const address = (id: string) => `/api/${kind.path}/${encodeURIComponent(id)}`;
  const stored = useAnswer<BuilderChatAnswer>(sessionId && address(sessionId));
  const live = useReplies((replies) => replies[kind.path]);
  const setLive = (reply?: LiveReply) => useReplies.setState({ [kind.path]: reply });
  const [draft, setDraft] = useKeptText(nameDraft(kind, sessionId));

  /** Sends what is written. Where it comes to nothing, the user finds it where it was. */
  async function send(): Promise<void> {
    const message = draft.trim();
    if (!message || !sessionId || live?.isStreaming) return;
    setDraft('');
    const abort = new AbortController();
    const user: ShownTurn = { type: 'user', content: message, timestamp: new Date().toISOString() };
    const turnsBefore = stored.data?.turns.length;
    setLive({ sessionId, turns: [user], turnsBefore, abort, isStreaming: true });
    const changeReply = (change: (reply: LiveReply) => LiveReply) => {
      const reply = useReplies.getState()[kind.path];
      if (reply?.abort === abort) setLive(change(reply));
    };
    const show = (turn: ShownTurn) => changeReply((reply) => ({ ...reply, turns: [...reply.turns, turn] }));

    const before = countMessages(stored.data?.turns);
    try {
      const { signal } = abort;
      await withStreamSlot(() => playTurn({ kind, sessionId, message, show, signal }), { signal });
      if (!signal.aborted) announce('The builder has answered.');
    } catch (error) {
      if (!abort.signal.aborted) {
        console.error('[AiBuilder] Error sending message:', error);
        show({ type: 'error', error: errorMessage(error), timestamp: new Date().toISOString() });
      }
    }
    const kept = await loadAnswer<BuilderChatAnswer>(address(sessionId)).catch(() => null);
    // What is stored comes from there now; why something failed is known here only.
    changeReply((reply) => ({
      ...reply,
      ...(kept && { turns: reply.turns.filter(({ type }) => type === 'error'), turnsBefore: undefined }),
      isStreaming: false,
    }));
    void reloadAnswers(`/api/${kind.path}/list`);
    // Whatever the user has begun to write meanwhile stays.
    if (kept && countMessages(kept.turns) <= before) setDraft((begun) => begun || message);
  }

  /** Called when a session is deleted: whatever is still being written there is not wanted any more. */
  function drop(deletedId: string): void {
    if (live?.sessionId !== deletedId) return;
    live.abort.abort();
    setLive();
  }

  const reply = live?.sessionId === sessionId ? live : undefined;
  return {
    turns: [...(stored.data?.turns ?? []).slice(0, reply?.turnsBefore), ...(reply?.turns ?? [])],
    error: stored.data ? null : stored.error,
    isLoading: stored.isLoading,
    reload: stored.reload,
    /** Whether this session is the one that is being answered. */
    isThinking: reply?.isStreaming === true,
    isBusy: live?.isStreaming === true,
    draft,
    setDraft,
    send,
    /** What was said and done until then stays. */
    stop: () => reply?.abort.abort(),
    drop,
  };
}

/** The form that keeps what is being written in a session. */
export function nameDraft({ path }: BuilderKind, sessionId: string | null): string {
  return `${path}/${sessionId}`;
}

function countMessages(turns: BuilderTurn[] = []): number {
  return turns.filter(({ type }) => type === 'user').length;
}
