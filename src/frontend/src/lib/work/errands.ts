import { type ErrandAnswer, type ErrandState, isUnderWay, type StartedErrand } from '#shared/jobs/errands.js';
import { STARTER_HEADER } from '#shared/models/usage.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { type ApiError, getJson, sendJson, toApiError } from '../server/api.js';
import { followTopic } from '../window/window-topics.js';
import { keepWordsInSight } from './left-words.js';
import { wait } from './wait.js';

/**
 * Starts long work on the server and does not wait for its end, as browsers have few connections. Gives the result
 * where that is there at once.
 */
export async function startErrand<Result>(path: string, body: object): Promise<{ result: Result } | null> {
  const isForm = body instanceof FormData;
  const answer = await getJson<StartedErrand | Result>(path, {
    method: 'POST',
    headers: {
      Prefer: 'respond-async',
      [STARTER_HEADER]: 'user',
      ...(!isForm && { 'Content-Type': 'application/json' }),
    },
    body: isForm ? body : JSON.stringify(body),
  });
  return isRecord(answer) && 'errand' in answer ? null : { result: answer as Result };
}

/** How an errand that was just started ends; null when it was stopped. */
export function awaitErrand(name: string): Promise<ErrandState | null> {
  return new Promise((resolve) => {
    const onEvent = (state: ErrandState | null) => {
      if (state && isUnderWay(state)) return;
      leave();
      resolve(state);
    };
    const leave = followTopic(`errands/${name}`, { onEvent, onBreak: () => void lookAfter(name, onEvent) });
  });
}

/** Within this time, a server answers again that was only busy. */
const PATIENCE_MS = 2000;

const CLOSED =
  'Kestrelbay was closed before this was finished. Open it again to go on with what has come of it.';

/**
 * For who follows an errand under way when the connection to the server is lost: tells how the errand stands. Errands end with
 * the application, and its next run does not answer this window.
 */
export async function lookAfter(name: string, tell: (state: ErrandState | null) => void): Promise<void> {
  const ask = async () => (await getJson<ErrandAnswer>(pathOf(name))).state;
  try {
    tell(await ask().catch(() => wait(PATIENCE_MS).then(ask)));
  } catch {
    keepWordsInSight(name);
    tell({
      status: 'failed',
      startedAt: new Date().toISOString(),
      progress: null,
      result: null,
      failure: { status: 503, body: { error: CLOSED } },
      isSeen: false,
    });
  }
}

/** Runs long work that belongs to no component. Resolves to its result, or rejects like a request that waits. */
export async function runErrand<Result>(name: string, path: string, body: object): Promise<Result> {
  const answer = await startErrand<Result>(path, body);
  return answer ? answer.result : joinErrand(name);
}

/** As `runErrand`, for an errand that is under way already, or has ended unseen. */
export async function joinErrand<Result>(name: string): Promise<Result> {
  const end = await awaitErrand(name);
  if (!end) throw new DOMException('It was stopped', 'AbortError');
  void markErrandSeen(name);
  if (end.failure) throw errandError(end.failure);
  return end.result as Result;
}

/**
 * Tells which of these errands are under way, or have ended unseen, whoever has started them. For the steps on a
 * document. Returns a function that ends this.
 */
export function watchErrands(names: readonly string[], onNews: (name: string) => void): () => void {
  const leave = names.map((name) =>
    followTopic(`errands/${name}`, {
      onEvent: (state) => state && (isUnderWay(state) || !state.isSeen) && onNews(name),
    }),
  );
  return () => {
    for (const stop of leave) stop();
  };
}

export function errandError({ status, body }: NonNullable<ErrandState['failure']>): ApiError {
  return toApiError(status, body);
}

export function stopErrand(name: string): Promise<unknown> {
  return sendJson('POST', `${pathOf(name)}/stop`);
}

/** The user has been told how it ended. `rest` is what they have left of the result. */
export function markErrandSeen(name: string, rest?: unknown): Promise<unknown> {
  return sendJson('POST', `${pathOf(name)}/seen`, { rest }).catch(() => {
    // If that does not reach the server, the user is told once more.
  });
}

function pathOf(name: string): string {
  return `/api/errands/${encodeURIComponent(name)}`;
}
