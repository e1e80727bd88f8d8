import type { RequestHandler } from 'express';
import type { ServerState } from './server-host.js';

/** Counts what the user waits for, such as a text that a model writes: with the server it would break off. */
export function countAwaitedAnswers(state: Pick<ServerState, 'awaitedAnswers'>): RequestHandler {
  return ({ method, kestrelbayActor }, res, next) => {
    if (method === 'POST' && !kestrelbayActor) {
      state.awaitedAnswers++;
      res.once('close', () => state.awaitedAnswers--);
    }
    next();
  };
}
