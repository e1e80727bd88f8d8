import type { RequestHandler } from 'express';
import { isOutside } from '#store/privacy/audience.js';
import { Refusal } from './refusal.js';

export function refuseOutside(): void {
  if (isOutside()) throw new Refusal(403, 'Kestrelbay answers this to its own windows only');
}

/** Stands before a route whose answer nothing filters, in a router that programs outside may otherwise ask. */
export const forUserOnly: RequestHandler = (_req, _res, next) => {
  refuseOutside();
  next();
};
