const EVERY_MS = 150;

/** Hands thoughts on a few times a second, together: they come faster than anybody reads, and are long. */
export function createThinkingBuffer(handOn: (text: string) => void) {
  let waiting = '';
  let timer: ReturnType<typeof setTimeout> | undefined;

  function flush(): void {
    clearTimeout(timer);
    timer = undefined;
    if (waiting) handOn(waiting);
    waiting = '';
  }

  function add(text: string): void {
    waiting += text;
    timer ??= setTimeout(flush, EVERY_MS);
  }

  return { add, flush };
}
