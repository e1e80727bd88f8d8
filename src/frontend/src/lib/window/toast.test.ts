import { afterEach, expect, test, vi } from 'vitest';
import { openView } from './navigation.js';
import { showToast, useToasts } from './toast.js';

vi.useFakeTimers();
afterEach(() => vi.runAllTimers());
const shown = () => useToasts.getState().map(({ message }) => message);

test('a long message does not lie over the next screen, but can be read, and what can be taken back stays', () => {
  showToast('Download failed', 15_000, 'error');
  showToast('Memo deleted', 15_000, undefined, { label: 'Undo', onClick: () => {} });
  vi.advanceTimersByTime(3000);
  showToast('Backup failed', 15_000, 'error');
  openView('settings');
  vi.advanceTimersByTime(2000);
  expect(shown()).toEqual(['Memo deleted', 'Backup failed']);
  vi.advanceTimersByTime(3000);
  expect(shown()).toEqual(['Memo deleted']);
});
