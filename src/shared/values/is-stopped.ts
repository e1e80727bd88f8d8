/** Whether an error only says that the user has stopped the work, which is no failure. */
export function isStopped(error: unknown): boolean {
  return error instanceof Error && error.name === 'AbortError';
}
