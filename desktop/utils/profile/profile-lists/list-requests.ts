import { existsSync } from 'node:fs';
import type { ErrorRequestHandler, Request } from 'express';
import { explainDiskFailure } from '../../../../src/shared/disk-failure.js';
import { errorMessage, isRecord, type JsonRecord, textOf } from '../../../../src/shared/unknown-values.js';
import { Refusal } from '../../system/http/refusal.js';

const PAGE_LENGTH = 200;
const MAX_PAGE_LENGTH = 500;

/** A filter of a list request; without one it is `fallback`. */
export function readFilter(value: unknown, fallback: string): string {
  return textOf(value).toLowerCase() || fallback;
}

export function readLimit(value: unknown): number {
  const limit = Number.parseInt(textOf(value), 10);
  return limit > 0 ? Math.min(limit, MAX_PAGE_LENGTH) : PAGE_LENGTH;
}

export function requireBody({ body }: Request): JsonRecord {
  if (!isRecord(body)) throw new Refusal(400, 'A JSON body is required');
  return body;
}

/** The folder of the profile that a request is about. */
export function requireFolder(profileRoot: string | null): string {
  if (!profileRoot || !existsSync(profileRoot)) throw new Refusal(404, 'Profile not found');
  return profileRoot;
}

/** Stands after the routes, and answers what the store throws. */
export function refuseWith(notFound: string): ErrorRequestHandler {
  return (error, _req, _res, next) => {
    if (error instanceof Refusal || explainDiskFailure(error)) return next(error);
    const message = errorMessage(error);
    next(new Refusal(message === notFound ? 404 : 400, message));
  };
}
