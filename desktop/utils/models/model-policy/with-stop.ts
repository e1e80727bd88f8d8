import type { WriteMemo } from '../memos/write-memo.js';
import { isLastingFailure } from './no-text-error.js';
import type { WriteText } from './write-text.js';

// biome-ignore lint/suspicious/noExplicitAny: any function that asks something of somebody fits
type Ask = (...question: any[]) => Promise<unknown>;

type Stoppable = {
  writeText?: WriteText;
  writeMemo?: WriteMemo;
  safeFetch?: Ask;
  searchWeb?: Ask;
  webSearch?: { searchWeb: Ask; extractArticle: Ask };
  twitterAuth?: { callTwitterApi: Ask };
};

/**
 * The same services for one piece of work that the user can stop: what they have models write or ask of the web ends with
 * the signal. After a refused key or an empty account, no later part of the work asks the same model in vain.
 */
export function withStop<Services extends Stoppable>(
  services: Services,
  signal: AbortSignal | undefined,
): Services {
  const { writeText, writeMemo, safeFetch, searchWeb, webSearch, twitterAuth } = services;
  const refuse = createRefusals();
  const untilStop = createStoppableCalls(signal);
  return {
    ...services,
    ...(safeFetch && { safeFetch: untilStop(safeFetch) }),
    ...(searchWeb && { searchWeb: untilStop(searchWeb) }),
    ...(webSearch && {
      webSearch: {
        searchWeb: untilStop(webSearch.searchWeb),
        extractArticle: untilStop(webSearch.extractArticle),
      },
    }),
    ...(twitterAuth && {
      twitterAuth: { ...twitterAuth, callTwitterApi: untilStop(twitterAuth.callTwitterApi) },
    }),
    ...(writeText && {
      writeText: ((request) =>
        refuse('model' in request ? request.model : [request.functionKey, request.cloudModel].join(), () =>
          writeText({ signal, ...request }),
        )) satisfies WriteText,
    }),
    ...(writeMemo && {
      writeMemo: ((request) =>
        refuse(`memo for ${request.targetGenus}`, () =>
          writeMemo({ signal, ...request }),
        )) satisfies WriteMemo,
    }),
  };
}

/** Somebody who hangs may take minutes until they give up. After a stop, nobody waits for them. */
function createStoppableCalls(signal: AbortSignal | undefined) {
  const stopped = new Promise<never>((_, reject) => {
    signal?.addEventListener('abort', () => reject(signal.reason), { once: true });
  });
  // Often nobody is waiting at that moment.
  stopped.catch(() => {});
  return (ask: Ask): Ask =>
    async (...question) => {
      signal?.throwIfAborted();
      return Promise.race([stopped, ask(...question)]);
    };
}

function createRefusals() {
  const failures = new Map<string, unknown>();
  return async function ask<Answer>(author: string, write: () => Promise<Answer>): Promise<Answer> {
    if (failures.has(author)) throw failures.get(author);
    try {
      return await write();
    } catch (error) {
      if (isLastingFailure(error)) failures.set(author, error);
      throw error;
    }
  };
}
