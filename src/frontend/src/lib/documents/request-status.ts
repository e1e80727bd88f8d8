import { ApiError } from '../server/api.js';

/** Whether the server has refused a request with this status, also where somebody has put the reason into other words. */
export function hasStatus(error: unknown, status: number): boolean {
  const cause = error instanceof Error ? error.cause : undefined;
  return [error, cause].some((each) => each instanceof ApiError && each.status === status);
}
