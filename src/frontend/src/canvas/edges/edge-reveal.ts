/**
 * Draws new edges in, one at a time. The nodes that they lead to are there at once: nobody waits for a line before they
 * can read an answer.
 */

export const EDGE_REVEAL_TIMING = {
  drawMs: 600,
  drawColour: '#fbbf24',
  forwardColour: '#10b981',
  minimumWidth: 3,
  glowWidth: 10,
  glowOpacity: 0.25,
};
/** Lets each animation come to its end before the next one begins. */
const SLACK_MS = 50;

type Reveal = { start: () => void; finish: () => void };

let queue: Reveal[] = [];
let isOn = false;
let isBusy = false;
/** Counts the resets, so that the timers of an earlier graph end without effect. */
let round = 0;

/** Edges that appear from now on are drawn in. */
export function enableEdgeReveal(): void {
  isOn = true;
}

export function resetEdgeReveal(): void {
  isOn = false;
  isBusy = false;
  queue = [];
  round++;
}

export function isEdgeRevealOn(): boolean {
  return isOn && !window.matchMedia('(prefers-reduced-motion: reduce)').matches;
}

export function queueEdgeReveal(reveal: Reveal): void {
  queue.push(reveal);
  runNextEdgeReveal();
}

function runNextEdgeReveal(): void {
  if (isBusy) return;
  const reveal = queue.shift();
  if (!reveal) return;
  isBusy = true;
  reveal.start();
  const started = round;
  setTimeout(() => {
    if (round !== started) return;
    reveal.finish();
    isBusy = false;
    runNextEdgeReveal();
  }, EDGE_REVEAL_TIMING.drawMs + SLACK_MS);
}
