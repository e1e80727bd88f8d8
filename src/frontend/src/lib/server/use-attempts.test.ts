import { expect, test, vi } from 'vitest';
import { useToasts } from '../window/toast.js';
import { createAttempts, type TellFailure } from './use-attempts.js';

test('what runs is not started again, and keeps nothing else from starting', async () => {
  const { attempt } = createAttempts();
  const send = vi.fn(async () => {});
  const press = (letter: string) => attempt('Send failed', send, letter);
  expect(await Promise.all([press('first'), press('first'), press('second')])).toEqual([true, false, true]);
  expect(await press('first')).toBe(true);
  expect(send).toHaveBeenCalledTimes(3);
});

test('a failure shows in its place until the next try, or in a toast once the user has left', async () => {
  const tell = vi.fn<TellFailure>();
  let shown: TellFailure | null = tell;
  const { attempt } = createAttempts(() => shown);
  const save = async () => {
    throw new Error('The disk is full');
  };
  expect(await attempt({ otherwise: 'Save failed' }, save)).toBe(false);
  await attempt({ otherwise: 'Save failed' }, async () => {});
  expect(tell.mock.calls).toEqual([[null], ['The disk is full'], [null]]);

  const leave = async () => {
    shown = null;
  };
  // Else a dialog would close the one that was opened after it.
  expect(await attempt('Save failed', leave)).toBe(false);
  await attempt({ otherwise: 'Save failed' }, save);
  await attempt({ otherwise: 'Save failed', elsewhere: 'The letter was not saved' }, save);
  await attempt('Save failed', async () => AbortSignal.abort().throwIfAborted());
  expect(useToasts.getState()).toMatchObject([
    { type: 'error', message: 'Save failed: The disk is full' },
    { type: 'error', message: 'The letter was not saved: The disk is full' },
  ]);
});
