/**
 * Browsers open six connections to a server. The window keeps two of them, for news from the main process and from agents.
 * With a stream on each of the others, a graph could not be saved until an answer ends.
 */
const MAX_STREAMS = 3;

const waiting: (() => void)[] = [];
let openStreams = 0;

/** Waits until another answer may stream. What it returns gives the place back, however often it is called. */
export async function takeStreamSlot(onWait: (isWaiting: boolean) => void = () => {}): Promise<() => void> {
  if (openStreams === MAX_STREAMS) {
    onWait(true);
    await new Promise<void>((resolve) => waiting.push(resolve));
  } else {
    openStreams++;
  }
  onWait(false);
  let isMine = true;
  return () => {
    if (!isMine) return;
    isMine = false;
    const next = waiting.shift();
    if (next) next();
    else openStreams--;
  };
}
