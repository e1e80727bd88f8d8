type Recent<Value> = { value: Value; notedAt: number; end: ReturnType<typeof setTimeout> };

/** Remembers what was noted in the last `rememberMs`. A window may stay open for weeks, so all else is let go. */
export function createRecentValues<Value>(rememberMs: number) {
  const recent = new Map<string, Recent<Value>>();

  function note(key: string, value: Value): void {
    forget(key);
    // By a clock that nobody sets back.
    recent.set(key, { value, notedAt: performance.now(), end: setTimeout(forget, rememberMs, key) });
  }

  /** Null, too, where the timer is late: browsers hold those of hidden pages back. */
  function read(key: string): Value | null {
    const found = recent.get(key);
    return found && performance.now() - found.notedAt < rememberMs ? found.value : null;
  }

  function forget(key: string): void {
    clearTimeout(recent.get(key)?.end);
    recent.delete(key);
  }

  return { note, read, forget };
}
