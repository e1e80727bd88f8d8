import type { Editor } from '@tiptap/core';
import { beforePageEnds } from '../../server/last-work.js';

const PAUSE_MS = 1000;
const LONGEST_WAIT_MS = 10_000;

/**
 * Reports changes by the user a moment after the last key. Reading a long text takes longer than a key may, so it is
 * not read any earlier.
 */
export function createChangeReports(editor: Editor, report: () => unknown) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let changedAt = 0;

  /** Called when somebody has read the text: what was typed until now need not be reported any more. */
  function settle(): void {
    clearTimeout(timer);
    timer = undefined;
  }

  /** Reports at once what was typed, if that was not reported yet. */
  function reportNow(): unknown {
    if (timer === undefined) return;
    settle();
    return report();
  }

  function wait(): void {
    if (timer === undefined) changedAt = Date.now();
    clearTimeout(timer);
    timer = setTimeout(reportNow, Math.min(PAUSE_MS, changedAt + LONGEST_WAIT_MS - Date.now()));
  }

  editor.on('update', wait);
  editor.on('blur', reportNow);
  const stopWatching = beforePageEnds(reportNow);

  function stop(): void {
    reportNow();
    stopWatching();
  }

  return { settle, reportNow, stop };
}
