/** Draws new edges in one at a time; each shows the node that it leads to when it arrives. */

export const EDGE_REVEAL_TIMING = {
  drawMs: 1800,
  revealMs: 800,
  drawColour: '#fbbf24',
  forwardColour: '#10b981',
  minimumWidth: 3,
  glowWidth: 10,
  glowOpacity: 0.25,
};
/** Lets each animation come to its end before the next one begins. */
const SLACK_MS = 50;

type Reveal = { targetNodeId: string; start: () => void; finish: () => void };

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

export function runNextEdgeReveal(): void {
  if (isBusy) return;
  const reveal = queue.shift();
  if (!reveal) return;
  isBusy = true;
  reveal.start();
  later(EDGE_REVEAL_TIMING.drawMs, () => {
    reveal.finish();
    const target = findNodeElement(reveal.targetNodeId);
    if (!target) {
      goOn();
      return;
    }
    target.classList.replace('edge-target-hidden', 'edge-target-reveal');
    later(EDGE_REVEAL_TIMING.revealMs, () => {
      target.classList.remove('edge-target-reveal');
      goOn();
    });
  });
}

export function hideEdgeTarget(nodeId: string): void {
  findNodeElement(nodeId)?.classList.add('edge-target-hidden');
}

function goOn(): void {
  isBusy = false;
  runNextEdgeReveal();
}

function later(durationMs: number, action: () => void): void {
  const started = round;
  setTimeout(() => {
    if (round === started) action();
  }, durationMs + SLACK_MS);
}

function findNodeElement(nodeId: string): Element | null {
  return document.querySelector(`.react-flow__node[data-id="${CSS.escape(nodeId)}"]`);
}
