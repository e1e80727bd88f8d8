import { ApiError, sendJson } from '../lib/api.js';

/** Whether the to-do is off the list now. One that somebody else has removed is. */
export async function completeTodo(id: string): Promise<boolean> {
  try {
    await sendJson('POST', `/api/todos/${encodeURIComponent(id)}/complete`);
    return true;
  } catch (error) {
    return error instanceof ApiError && error.status === 404;
  }
}
