import { isDeepStrictEqual } from 'node:util';
import type { Request, Response } from 'express';
import { type Clock, systemClock } from '#base/clock/clock.js';
import type { ErrandState, StartedErrand } from '#shared/jobs/errands.js';
import { errorMessage, recordOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import type { TellWords } from '../../models/model-policy/write-text.js';
import { describeFailure } from '../../system/http/describe-failure.js';
import { keepCallerWaiting } from '../../system/http/keep-caller-waiting.js';
import { type FailureAnswer, Refusal } from '../../system/http/refusal.js';
import { startServerSentEvents } from '../../system/http/streams.js';
import type { WindowTopics } from '../../system/window-topics/window-topics.js';

export type ErrandRun<Progress = unknown> = {
  /** Fires when the user has pressed Stop, in any window. */
  signal: AbortSignal;
  /** Tells open windows how far it is. */
  report(progress: Progress): void;
  /** Shows them the next words of the text that a model writes. Missing where no window has asked. */
  tellWords?: TellWords;
};

type RunOptions = {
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

type Wish = { body: unknown; file: Buffer | undefined };

type StreamedErrand<Result, Progress> = StartedErrand & {
  work: (run: ErrandRun<Progress>) => Promise<Result>;
  /** What windows know from the start. Whoever comes later is told all that its steps have said. */
  about?: object;
  /** It goes on when the program has left. */
  outlivesCaller?: boolean;
  /** The last event after a failure. */
  describeEnd?: (error: string) => object;
};

type Errand = {
  state: ErrandState;
  stopping: AbortController;
  answer: Promise<unknown>;
  /** What a model has written, until a window has taken the result. */
  words: string;
  /** Only while it runs, as it may hold a whole file. */
  wish?: Wish | undefined;
};

type Options = {
  windowTopics: Pick<WindowTopics, 'tell' | 'serve'>;
  reloadAnswers: (...beginnings: string[]) => void;
  clock?: Clock;
};

export type Errands = ReturnType<typeof createErrands>;

/**
 * What takes longer than a moment, each under a name of its own: a model's drawing, a scan, a download. Every window finds it
 * running, and whoever asks for the same meanwhile joins it, so that nothing is paid for twice. How it ended stays known until
 * the next start, or until the application ends.
 */
export function createErrands({ windowTopics, reloadAnswers, clock = systemClock }: Options) {
  const errands = new Map<string, Errand>();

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

    const stopping = new AbortController();
    clearWords(name);
    errands.set(name, {
      state: beginState(),
      stopping,
      answer: Promise.resolve(),
      words: '',
      wish: options.wish,
    });
    tellWindows(name);
    const answer = mayGoUnheard(perform(name, work, stopping.signal, options));
    errands.get(name)!.answer = answer;
    return answer;
  }

  async function perform<Result, Progress>(
    name: string,
    work: (run: ErrandRun<Progress>) => Promise<Result>,
    signal: AbortSignal,
    { failure, endsWithPart = false, isFollowed = false }: RunOptions,
  ): Promise<Result> {
    // The start itself is told first.
    await Promise.resolve();
    try {
      const result = await work({
        signal,
        report: (progress) => change(name, { progress }),
        ...(isFollowed && { tellWords: (words, isFirst) => addWords(name, words, isFirst) }),
      });
      if (!endsWithPart) signal.throwIfAborted();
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
    }
  }

  /**
   * The handler of a route that runs an errand and answers what came of it. Leaving does not end it, but for a program that
   * waits for what is `forCallerAlone`. Where a request gives no name, nobody else follows what it asks for.
   */
  function route<Params>(
    name: string | ((req: Request<Params>) => string | null),
    work: (req: Request<Params>, run: ErrandRun) => Promise<object>,
    { forCallerAlone = false, ...options }: RunOptions & { forCallerAlone?: boolean } = {},
  ) {
    return async (req: Request<Params>, res: Response): Promise<void> => {
      const errand = typeof name === 'string' ? name : name(req);
      if (errand === null) return void res.json(await work(req, createRunAside()));
      const wish = readWish(req);
      if (!options.refusesSecond && isBusyWithOther(errand, wish)) {
        refuseWindow(req);
        const leaving = new AbortController();
        if (forCallerAlone) res.on('close', () => leaving.abort());
        const answer = work(req, { ...createRunAside(), signal: leaving.signal });
        return void res.json(await keepCallerWaiting(res, answer));
      }
      const isJoined = errands.get(errand)?.state.status === 'running';
      const answer = run(errand, (run) => work(req, run), {
        failure: res.locals.failure,
        wish,
        isFollowed: isFollowed(req),
        ...options,
      });
      if (forCallerAlone && !isJoined && !isFollowed(req)) {
        res.on('close', () => !res.writableFinished && stop(errand));
      }
      return respond(req, res, { errand, answer });
    };
  }

  /**
   * For work whose steps other programs read as server-sent events, for as long as they are connected. Windows are told them
   * like those of any errand.
   */
  async function stream<Result extends object, Progress extends object>(
    req: Request,
    res: Response,
    {
      errand,
      work,
      about,
      outlivesCaller = false,
      describeEnd = describeStreamEnd,
    }: StreamedErrand<Result, Progress>,
  ): Promise<void> {
    if (isFollowed(req)) {
      const wish = readWish(req);
      if (isBusyWithOther(errand, wish)) refuseWindow(req);
      const workForAll = ({ signal, report }: ErrandRun) => {
        let known = { ...about };
        report(known);
        return work({
          signal,
          report(progress) {
            known = { ...known, ...progress };
            report(known);
          },
        });
      };
      const answer = run(errand, workForAll, { failure: res.locals.failure, endsWithPart: true, wish });
      return respond(req, res, { errand, answer });
    }
    const events = startServerSentEvents(res);
    const signal = outlivesCaller ? new AbortController().signal : events.signal;
    try {
      events.write({ type: 'done', ...(await work({ signal, report: events.write })) });
    } catch (error) {
      const isCancelled = error instanceof Error && error.name === 'AbortError';
      if (!isCancelled) events.write(describeEnd(errorMessage(error)));
    }
    events.end();
  }

  function isBusyWithOther(name: string, wish: Wish): boolean {
    const errand = errands.get(name);
    return errand?.state.status === 'running' && !isDeepStrictEqual(errand.wish ?? wish, wish);
  }

  /** The interface does not wait, as a browser has six connections for all its windows: it follows the errand. */
  async function respond<Params>(
    req: Request<Params>,
    res: Response,
    { errand, answer }: StartedErrand & { answer: Promise<object> },
  ): Promise<void> {
    if (isFollowed(req)) res.status(202).json({ errand } satisfies StartedErrand);
    if (isFollowed(req)) await answer;
    else res.json(await keepCallerWaiting(res, answer));
  }

  function beginState(): ErrandState {
    const startedAt = new Date(clock.now()).toISOString();
    return { status: 'running', startedAt, progress: null, result: null, failure: null, isSeen: false };
  }

  function stop(name: string): void {
    const errand = errands.get(name);
    if (errand?.state.status !== 'running') return;
    change(name, { status: 'stopping' });
    errand.stopping.abort();
  }

  /** `rest` is what the user has left of the result; null where that is nothing. */
  function markSeen(name: string, rest?: unknown): void {
    const state = errands.get(name)?.state;
    if (!state || isUnderWay(state)) return;
    change(name, { isSeen: true, ...(rest !== undefined && { result: rest }) });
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
    windowTopics.tell(`errands/${name}`, errands.get(name)?.state ?? null);
  }

  windowTopics.serve('errands/', (tell, name) => {
    tell(errands.get(name)?.state ?? null);
    return undefined;
  });

  windowTopics.serve('errand-words/', (tell, name) => {
    tell({ start: 0, text: errands.get(name)?.words ?? '' });
    return undefined;
  });

  return { run, route, respond, stream, stop, markSeen };
}

/** Whoever has started an errand may not wait for its end, and windows are told of a failure anyway. */
function mayGoUnheard<Result>(answer: Promise<Result>): Promise<Result> {
  answer.catch(() => {});
  return answer;
}

function createRunAside(): ErrandRun {
  return { signal: new AbortController().signal, report() {} };
}

function readWish<Params>({ body, file }: Request<Params>): Wish {
  return { body: recordOf(body), file: file?.buffer };
}

/** Windows know an errand by its name, and would take the other's result for their own. */
function refuseWindow<Params>(req: Request<Params>): void {
  if (isFollowed(req))
    throw new Refusal(409, 'Something else of this kind is still being worked on. Try again after it');
}

function describeStreamEnd(error: string) {
  return { type: 'error', error };
}

function isUnderWay({ status }: ErrandState): boolean {
  return status === 'running' || status === 'stopping';
}

function isFollowed<Params>(req: Request<Params>): boolean {
  return req.get('prefer') === 'respond-async';
}
