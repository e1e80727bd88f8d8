import { afterEach, expect, test, vi } from 'vitest';
import { createAfterWriting } from './after-writing.js';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('of two screens that are shown while the user types, the newer one stays', () => {
  vi.useFakeTimers();
  vi.stubGlobal('window', new EventTarget());
  const { run, stop } = createAfterWriting();
  const type = () => window.dispatchEvent(new Event('input'));
  const shown: string[] = [];
  type();
  run(() => shown.push('older'));
  vi.advanceTimersByTime(500);
  type();
  vi.advanceTimersByTime(400);
  run(() => shown.push('newer'));
  vi.advanceTimersByTime(500);
  expect(shown).toEqual([]);
  vi.advanceTimersByTime(100);
  expect(shown).toEqual(['older', 'newer']);
  stop();
});
