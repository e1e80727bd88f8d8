import { existsSync } from 'node:fs';
import type { Request } from 'express';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { Refusal } from '../../system/http/refusal.js';

const PAGE_LENGTH = 200;
const MAX_PAGE_LENGTH = 10_000;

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
