/** What has been changed since a save began, and is still to be saved after it. */
export function withoutSaved<T>(changes: Record<string, T>, saved: Record<string, T>): Record<string, T> {
  return Object.fromEntries(Object.entries(changes).filter(([key, value]) => value !== saved[key]));
}
