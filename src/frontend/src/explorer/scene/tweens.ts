type TweenOptions = {
  durationMs: number;
  delayMs?: number;
  ease: (progress: number) => number;
  /** Called at each step with how far the movement is, from 0 to 1, as its easing has it. */
  onStep: (progress: number) => void;
  onEnd?: () => void;
  /** How often it happens; once without. */
  rounds?: number;
};

export type Tween = { cancel: () => void };
export type Tweens = ReturnType<typeof createTweens>;

export const easeOutQuad = (progress: number) => 1 - (1 - progress) ** 2;
export const easeOutQuart = (progress: number) => 1 - (1 - progress) ** 4;
export const easeInQuart = (progress: number) => progress ** 4;
export const easeInOutQuad = (progress: number) =>
  progress < 0.5 ? 2 * progress ** 2 : 1 - 2 * (1 - progress) ** 2;

/** Movements of a scene, which end with it. Whoever wants no motion sees where they lead at once. */
export function createTweens() {
  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
  const running = new Map<Tween, TweenOptions & { startMs: number; roundsLeft: number }>();

  function start(options: TweenOptions): Tween {
    const tween: Tween = { cancel: () => running.delete(tween) };
    const { delayMs = 0, rounds = 1 } = options;
    const startMs = performance.now() + (isStill ? 0 : delayMs);
    running.set(tween, { ...options, startMs, roundsLeft: rounds });
    return tween;
  }

  /** Once for each picture. Tells whether anything moves. */
  function step(): boolean {
    const nowMs = performance.now();
    for (const [tween, options] of [...running]) {
      // An earlier one of this round may have cancelled it.
      if (nowMs < options.startMs || !running.has(tween)) continue;
      const progress = isStill ? 1 : Math.min((nowMs - options.startMs) / options.durationMs, 1);
      options.onStep(options.ease(progress));
      if (progress < 1) continue;
      options.startMs = nowMs;
      options.roundsLeft--;
      if (options.roundsLeft > 0) continue;
      running.delete(tween);
      options.onEnd?.();
    }
    return running.size > 0;
  }

  return { isStill, start, step };
}
