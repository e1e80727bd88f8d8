import type { NextFunction, Request, Response } from 'express';
import type { PathFailure } from '#base/paths/path-policy.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';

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
    /** What the answer tells beside the message. */
    readonly fields: JsonRecord = {},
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

export type FailureAnswer = {
  /** In place of 500, for what no `Refusal` has foreseen. */
  status?: number;
  /** What has failed, for the same. The reason follows a colon at its end; without one it goes into `details`. */
  error?: string;
  /** Tells in `details` where in the program it has failed, for those who report it. */
  withTrace?: boolean;
  /** Of every failure, as `success: false` where callers look for it. */
  [field: string]: unknown;
};

/**
 * Stands before the handler of a route whose callers expect more of a failure than its reason. For several routes it
 * goes into `router.use`, with the path that they share: without one it would speak for all routers that come later.
 */
export function onFailure(answer: FailureAnswer) {
  // A type of its own for the parameters would hide those of the route from the handler.
  return <Params>(_req: Request<Params>, res: Response, next: NextFunction): void => {
    res.locals.failure = { ...res.locals.failure, ...answer };
    next();
  };
}
