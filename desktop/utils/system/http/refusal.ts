import type { ErrorRequestHandler, NextFunction, Request, Response } from 'express';
import type { DebugLog } from '../../../../src/backend/base/debug-log.js';
import type { PathFailure } from '../../../../src/backend/base/paths/path-policy.js';
import { explainDiskFailure, NOT_STORED } from '../../../../src/shared/disk-failure.js';
import { errorMessage } from '../../../../src/shared/unknown-values.js';

const MISSING_CODES: ReadonlySet<string> = new Set([
  'project_not_found',
  'storage_not_found',
  'root_unavailable',
]);

/** A "no" that may be thrown anywhere in a handler; the request pipeline answers it with its status. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message);
  }
}

/** Takes the result of a check of a name or path; a failed one ends the request. */
export function requireSafe<Success extends { ok: true }>(result: Success | PathFailure): Success {
  if (result.ok) return result;
  const { code, message } = result.error;
  throw new Refusal(MISSING_CODES.has(code) ? 404 : 400, message);
}

/** Stands last in a route and puts what its handler did not expect into the words that the interface knows. */
export function failWith(describe: (message: string) => string, status = 500): RouteEnd {
  const answer: ErrorRequestHandler = (error, _req, _res, next) => {
    if (error instanceof Refusal) return next(error);
    const words = describe(errorMessage(error));
    const cause = error instanceof Error && explainDiskFailure(error);
    if (!cause) return next(new Refusal(status, words));
    // Only the user can mend it, who has to know.
    next(
      new Refusal(status === 500 ? NOT_STORED : status, words.includes(cause) ? words : `${words}: ${cause}`),
    );
  };
  // Express knows an error handler by its four parameters; beside one, its types would lose those of the route.
  return answer as unknown as RouteEnd;
}

/** Stands behind the routes whose callers look for `success` in every answer. */
export function answerFailures(debugLog: DebugLog, area: string): ErrorRequestHandler {
  return (error, _req, res, _next) => {
    debugLog(`[${area}] a request was not fulfilled`);
    res.status(error.status ?? 500).json({ success: false, error: errorMessage(error) });
  };
}

type RouteEnd = <Params>(req: Request<Params>, res: Response, next: NextFunction) => void;
