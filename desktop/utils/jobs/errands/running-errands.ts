import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { createWorkNotes, type WorkNote } from '#base/files/work-notes.js';
import { CLOSED_EARLY, type ErrandState, isUnderWay } from '#shared/jobs/errands.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import type { TellWords } from '../../models/model-policy/write-text.js';
import { isStartedByHand } from '../../models/usage-log/started-by-hand.js';
import { describeFailure } from '../../system/http/describe-failure.js';
import { type FailureAnswer, Refusal } from '../../system/http/refusal.js';
import type { WindowTopics } from '../../system/window-topics/window-topics.js';
import { createHalfTexts, type HalfText } from './half-texts.js';

export type ErrandRun<Progress = unknown> = {
  /** Fires when the user has pressed Stop, in any window. */
  signal: AbortSignal;
  /** Tells open windows how far it is. */
  report(progress: Progress): void;
  /** Shows them the next words of the text that a model writes. Missing where no window has asked. */
  tellWords?: TellWords;
  /** Keeps what the model has written so far, should the application be closed. */
  noteHalf?: (half: HalfText) => void;
};

export type RunOptions = {
  /** What the route has said by `onFailure`. */
  failure?: FailureAnswer;
  /** What was done until the user has stopped it is told as well. Else it counts as never begun. */
  endsWithPart?: boolean;
  /** Who starts it while it runs is told so by the work itself, and does not wait for the first. */
  refusesSecond?: boolean;
  /** What the request has asked for. Whoever asks for something else does not join. */
  wish?: Wish;
  /** By a window, which reads along while a model writes. */
  isFollowed?: boolean;
};

export type Wish = { body: unknown; file: Buffer | undefined };

type Errand = {
  state: ErrandState;
  stopping: AbortController;
  answer: Promise<unknown>;
  /** What a model has written, until a window has taken the result. */
  words: string;
  /** Only while it runs, as it may hold a whole file. */
  wish?: Wish | undefined;
  /** Of the canvas, where it is made for a node. */
  graphId: string;
  /** By which the next start tells of its end, until a window has done so. */
  note?: WorkNote<ErrandNote> | undefined;
};

export type ErrandOptions = {
  windowTopics: Pick<WindowTopics, 'tell' | 'serve'>;
  reloadAnswers: (...beginnings: string[]) => void;
  /** Where it is noted what is under way. */
  getProfileDir?: () => string;
};

/** What the next start has to know of an errand. */
type ErrandNote = { name: string; half?: HalfText | undefined };

/** The work itself, by its names. */
export function createRunningErrands({ windowTopics, reloadAnswers, getProfileDir }: ErrandOptions) {
  const errands = new Map<string, Errand>();
  const notes =
    getProfileDir &&
    createWorkNotes<ErrandNote>({ getFolder: () => join(getProfileDir(), 'unfinished', 'errands') });
  const { keepHalves, storeLeft } = createHalfTexts();

  function run<Result, Progress>(
    name: string,
    work: (run: ErrandRun<Progress>) => Promise<Result>,
    options: RunOptions = {},
  ): Promise<Result> {
    const workAside = () => work(createRunAside());
    // What a program outside is told was made for it alone, and what the user is told is not for others.
    if (isOutside()) return workAside();
    const earlier = errands.get(name);
    if (earlier?.state.status === 'running') {
      // One name always stands for the same work.
      return options.refusesSecond ? workAside() : (earlier.answer as Promise<Result>);
    }
    if (earlier?.state.status === 'stopping') {
      const again = () => run(name, work, options);
      return mayGoUnheard(earlier.answer.then(again, again));
    }

    clearWords(name);
    void earlier?.note?.end();
    const errand: Errand = { ...beginErrand(), wish: options.wish, graphId: readGraphId(options.wish) };
    errands.set(name, errand);
    tellWindows(name);
    const answer = mayGoUnheard(perform(name, work, errand.stopping.signal, options));
    errand.answer = answer;
    return answer;
  }

  async function perform<Result, Progress>(
    name: string,
    work: (run: ErrandRun<Progress>) => Promise<Result>,
    signal: AbortSignal,
    { failure, endsWithPart = false, isFollowed = false }: RunOptions,
  ): Promise<Result> {
    // What runs by itself comes again by itself, and nobody misses it.
    const note = isStartedByHand() ? notes?.begin({ name }) : undefined;
    let isAwaited = false;
    // The start itself is told first.
    await Promise.resolve();
    try {
      const result = await work({
        signal,
        report: (progress) => change(name, { progress }),
        ...(isFollowed && { tellWords: (words, isFirst) => addWords(name, words, isFirst) }),
        ...(note && {
          noteHalf(half) {
            isAwaited = half.answer !== undefined;
            note.change({ name, half });
          },
        }),
      });
      if (!endsWithPart) signal.throwIfAborted();
      if (isAwaited) errands.get(name)!.note = note;
      change(name, { status: 'done', result });
      return result;
    } catch (error) {
      clearWords(name);
      if (signal.aborted) {
        errands.delete(name);
        tellWindows(name);
        throw new Refusal(409, 'It was stopped in Kestrelbay');
      }
      change(name, { status: 'failed', failure: describeFailure(error, failure) });
      throw error;
    } finally {
      delete errands.get(name)?.wish;
      reloadAnswers('');
      if (errands.get(name)?.note !== note) void note?.end();
    }
  }

  /** Tells how those have ended that an end of the application has cut short, at each start until somebody has seen it. */
  async function endUnfinished(): Promise<void> {
    await notes?.takeLeft(async ({ name, half }) => {
      const left = half && (await storeLeft(half).catch(leaveOutMissing));
      const told = left?.errand ?? name;
      const note = notes.begin({ name: told, half: left?.half });
      await note.begun;
      void errands.get(told)?.note?.end();
      errands.set(told, { ...beginErrand(), note });
      if (left) change(told, { status: 'done', result: left.answer });
      else change(told, { status: 'failed', failure: describeFailure(new Refusal(503, CLOSED_EARLY)) });
    });
  }

  function read(name: string): ErrandState | null {
    return errands.get(name)?.state ?? null;
  }

  function isRunning(name: string): boolean {
    return errands.get(name)?.state.status === 'running';
  }

  function isBusyWithOther(name: string, wish: Wish): boolean {
    const errand = errands.get(name);
    return errand?.state.status === 'running' && !isDeepStrictEqual(errand.wish ?? wish, wish);
  }

  function beginErrand(): Errand {
    const startedAt = new Date().toISOString();
    return {
      state: { status: 'running', startedAt, progress: null, result: null, failure: null, isSeen: false },
      stopping: new AbortController(),
      answer: Promise.resolve(),
      words: '',
      graphId: '',
    };
  }

  function stop(name: string): void {
    const errand = errands.get(name);
    if (errand?.state.status !== 'running') return;
    change(name, { status: 'stopping' });
    errand.stopping.abort();
  }

  /** Ends what is made for nodes on these canvases, and leaves nothing of it: the user has deleted them for good. */
  function forgetCanvases(graphIds: ReadonlySet<string>): void {
    for (const [name, { graphId, answer }] of errands) {
      if (!graphIds.has(graphId)) continue;
      stop(name);
      const forget = () => markSeen(name, null);
      answer.then(forget, forget);
    }
  }

  /** `rest` is what the user has left of the result; null where that is nothing. */
  function markSeen(name: string, rest?: unknown): void {
    const state = errands.get(name)?.state;
    if (!state || isUnderWay(state)) return;
    change(name, { isSeen: true, ...(rest !== undefined && { result: rest }) });
    void errands.get(name)?.note?.end();
    clearWords(name);
  }

  function change(name: string, changes: Partial<ErrandState>): void {
    const errand = errands.get(name);
    if (!errand) return;
    errand.state = { ...errand.state, ...changes };
    tellWindows(name);
  }

  function addWords(name: string, text: string, isFirst: boolean): void {
    const errand = errands.get(name);
    if (!errand) return;
    if (isFirst) errand.words = '';
    windowTopics.tell(`errand-words/${name}`, { start: errand.words.length, text });
    errand.words += text;
  }

  /** The whole text stands in their place, or none will. */
  function clearWords(name: string): void {
    const errand = errands.get(name);
    if (errand?.words) addWords(name, '', true);
  }

  function tellWindows(name: string): void {
    windowTopics.tell(`errands/${name}`, read(name));
  }

  windowTopics.serve('errands/', (tell, name) => {
    tell(read(name));
    return undefined;
  });

  windowTopics.serve('errand-words/', (tell, name) => {
    tell({ start: 0, text: errands.get(name)?.words ?? '' });
    return undefined;
  });

  return { run, stop, forgetCanvases, read, markSeen, isRunning, isBusyWithOther, keepHalves, endUnfinished };
}

/** What the text was for may have been deleted since. */
function leaveOutMissing(error: unknown): null {
  if (error instanceof Refusal) return null;
  throw error;
}

/** A node is named after its canvas, as in "graph/node". */
function readGraphId(wish: Wish | undefined): string {
  return textOf(recordOf(wish?.body).place).split('/')[0]!;
}

/** Whoever has started an errand may not wait for its end, and windows are told of a failure anyway. */
function mayGoUnheard<Result>(answer: Promise<Result>): Promise<Result> {
  answer.catch(() => {});
  return answer;
}

export function createRunAside(): ErrandRun {
  return { signal: new AbortController().signal, report() {} };
}
