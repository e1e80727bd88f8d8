import { useState } from 'react';
import type { MemoryStats } from '../../../../shared/memory-stats.js';
import type { GeneratedSummary } from '../../../../shared/profile.js';
import { useElapsed } from '../../lib/use-elapsed.js';
import { type GenerationStep, PROFILE_GENERATION_STEPS } from './generation-steps.js';
import { usePortrait } from './use-portrait.js';

type StepStates = Partial<Record<GenerationStep['id'], StepState>>;
export type StepState = { status: 'pending' | 'running' | 'completed' | 'error'; details?: string };

const LOOK_AGAIN_MS = 100;
/** The one that takes long, and in which everything fails that can. */
const ANALYSIS = PROFILE_GENERATION_STEPS.findIndex(({ shownMs }) => shownMs === undefined);

/** Writes the profile anew while the steps of that are shown one after the other. */
export function useGeneration(stats: MemoryStats | null) {
  const [failure, setFailure] = useState<string | null>(null);
  const [generated, setGenerated] = useState<GeneratedSummary | null>(null);
  const portrait = usePortrait({ otherwise: 'AI analysis failed', tell: setFailure, onDone: setGenerated });
  const elapsedMs = useElapsed(portrait.isRunning ? portrait.startedAt : undefined, LOOK_AGAIN_MS);

  function findStates(): StepStates {
    if (portrait.isRunning) return describeSteps(findStep(elapsedMs), { status: 'running' }, stats);
    if (failure) return describeSteps(ANALYSIS, { status: 'error', details: failure }, stats);
    return generated ? describeSteps(PROFILE_GENERATION_STEPS.length, undefined, stats) : {};
  }

  return { states: findStates(), portrait, generated };
}

function findStep(elapsedMs: number): number {
  let endMs = 0;
  return PROFILE_GENERATION_STEPS.findIndex(({ shownMs = Number.POSITIVE_INFINITY }) => {
    endMs += shownMs;
    return elapsedMs < endMs;
  });
}

/** Those before the current one are done. */
function describeSteps(current: number, state: StepState | undefined, stats: MemoryStats | null): StepStates {
  const states = PROFILE_GENERATION_STEPS.slice(0, current + 1).map(({ id, describe }, index) => {
    const done: StepState = { status: 'completed', details: describe(stats) };
    return [id, index === current && state ? state : done];
  });
  return Object.fromEntries(states);
}
