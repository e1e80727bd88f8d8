import type { Request, Response } from 'express';
import type { StartedErrand } from '#shared/jobs/errands.js';
import { isStopped } from '#shared/values/is-stopped.js';
import { errorMessage, recordOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import { keepCallerWaiting } from '../../system/http/keep-caller-waiting.js';
import { Refusal } from '../../system/http/refusal.js';
import { startServerSentEvents } from '../../system/http/streams.js';
import {
  createRunAside,
  createRunningErrands,
  type ErrandOptions,
  type ErrandRun,
  type RunOptions,
  type Wish,
} from './running-errands.js';

export type { ErrandRun };

type StreamedErrand<Result, Progress> = StartedErrand & {
  work: (run: ErrandRun<Progress>) => Promise<Result>;
  /** What windows know from the start. Whoever comes later is told all that its steps have said. */
  about?: object;
  /** It goes on when the program has left. */
  outlivesCaller?: boolean;
  /** The last event after a failure. */
  describeEnd?: (error: string) => object;
};

export type Errands = ReturnType<typeof createErrands>;

/**
 * What takes longer than a moment, each under a name of its own: a model's drawing, a scan, a download. Every window finds it
 * running, and whoever asks for the same meanwhile joins it, so that nothing is paid for twice. How it ended stays known until
 * it is begun anew, or until the application ends. What ends with the application is told by its next run.
 */
export function createErrands(options: ErrandOptions) {
  const { run, stop, isRunning, isBusyWithOther, ...others } = createRunningErrands(options);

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
      const wish = readWish(req);
      const isBusy = errand !== null && !options.refusesSecond && isBusyWithOther(errand, wish);
      if (isBusy) refuseWindow(req);
      if (errand === null || isBusy || isOutside()) {
        const leaving = new AbortController();
        if (forCallerAlone) res.on('close', () => leaving.abort());
        const answer = work(req, { ...createRunAside(), signal: leaving.signal });
        return void res.json(await keepCallerWaiting(res, answer));
      }
      const isJoined = isRunning(errand);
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
      if (!isStopped(error)) events.write(describeEnd(errorMessage(error)));
    }
    events.end();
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

  return { ...others, run, stop, route, respond, stream };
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

function isFollowed<Params>(req: Request<Params>): boolean {
  return req.get('prefer') === 'respond-async';
}
