/*
 * Reads and checks what notebook routes need from a request, and sends long lists. The require
 * functions return usable texts or throw a Refusal with 400, so their callers need no checks of
 * their own.
 */
import { pipeline } from 'node:stream/promises';
import type { Request, Response } from 'express';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { jsonParts } from '../../utils/knowledge/notebook/json-parts.js';
import { Refusal } from '../../utils/system/http/refusal.js';

export type NotebookRoutesContext = Pick<RouteContext, 'notebookManager' | 'recordChange'>;

export function readQuery(req: Request, name: string): string {
  return textOf(req.query[name]).trim();
}

/**
 * 12.7 gives 12, while a missing value, a word, 0 and negative numbers give undefined.
 */
export function readCount(req: Request, name: string): number | undefined {
  const count = Number(req.query[name]);
  return Number.isFinite(count) && count > 0 ? Math.floor(count) : undefined;
}

export function requireProfile(req: Request): string {
  const profileId = readQuery(req, 'profileId');
  if (!profileId) throw new Refusal(400, 'profileId is required');
  return profileId;
}

/** Texts of the request's body, none of which may be missing. */
export function requireTexts<Name extends string>(
  req: Request,
  names: readonly Name[],
  message: string,
): Record<Name, string> {
  const body = recordOf(req.body);
  const texts = names.map((name) => [name, textOf(body[name])]);
  // An empty text counts as missing, and one of them is enough to refuse the whole request.
  if (texts.some(([, text]) => !text)) throw new Refusal(400, message);
  // Each name has just got its text.
  return Object.fromEntries(texts) as Record<Name, string>;
}

/**
 * Streams the records in parts, so a long list need not become one large text first.
 */
export async function sendList(res: Response, records: readonly unknown[]): Promise<void> {
  res.type('json');
  // Whoever leaves before the end misses nothing that matters.
  await pipeline(jsonParts(records), res).catch(() => {});
}
