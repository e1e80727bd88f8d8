/*
 * Checks that `withStop` remembers a lasting failure per model and only within one piece of work,
 * by counting the calls that reach a writer which always fails.
 */
import { expect, test } from 'vitest';
import { NoTextError } from './no-text-error.js';
import { withStop } from './with-stop.js';
import type { TextRequest, WriteText } from './write-text.js';

const ask = (model: string): TextRequest => ({
  model,
  prompt: 'Hello',
  maxTokens: 9,
  feature: 'test',
  route: '/test',
});

test.each([
  ['refused-key', 1],
  ['overloaded', 2],
] as const)(
  'after the failure "%s", a piece of work asks the model %i times in all',
  async (reason, calls) => {
    const asked: string[] = [];
    const writeText: WriteText = async (request) => {
      asked.push('model' in request ? request.model : '');
      throw new NoTextError(reason, 'No');
    };
    const services = withStop({ writeText }, undefined);
    // A remembered refusal and a fresh one throw the same error text, so only `asked` tells them
    // apart.
    for (const _ of ['first', 'second']) await expect(services.writeText(ask('a'))).rejects.toThrow('No');
    expect(asked).toHaveLength(calls);
    // Another provider may have a working key, and so may the next piece of work.
    await expect(services.writeText(ask('b'))).rejects.toThrow('No');
    await expect(withStop({ writeText }, undefined).writeText(ask('a'))).rejects.toThrow('No');
    // The new wrapper asks `a` again, because each `withStop` call starts with an empty memory.
    expect(asked.slice(calls)).toEqual(['b', 'a']);
  },
);
