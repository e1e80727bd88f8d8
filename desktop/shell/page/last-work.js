import { report } from './connection.js';

/** The window is about to close. Whoever still holds something unsaved hears of it, and the shell waits for them. */
export async function finishWork(questionId) {
  const work = [];
  const detail = { waitFor: (promise) => work.push(promise) };
  window.dispatchEvent(new CustomEvent('kestrelbay:closing', { detail }));
  await Promise.allSettled(work);
  report('answer', { questionId, value: true });
}
