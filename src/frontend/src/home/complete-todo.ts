import { ApiError, sendJson } from '../lib/api.js';

/** One that somebody else has removed is off the list, too. */
export async function completeTodo(id: string): Promise<void> {
  try {
    await sendJson('POST', `/api/todos/${encodeURIComponent(id)}/complete`);
  } catch (error) {
    if (!(error instanceof ApiError && error.status === 404)) throw error;
  }
}
