import type { WriteMemo } from '../memos/write-memo.js';
import { isLastingFailure } from './no-text-error.js';
import type { WriteText } from './write-text.js';

/**
 * The same services for one piece of work that the user can stop: what they have models write ends with the signal. After
 * a refused key or an empty account, no later part of the work asks the same model in vain.
 */
export function withStop<Services extends { writeText?: WriteText; writeMemo?: WriteMemo }>(
  services: Services,
  signal: AbortSignal | undefined,
): Services {
  const { writeText, writeMemo } = services;
  const refuse = createRefusals();
  return {
    ...services,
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
