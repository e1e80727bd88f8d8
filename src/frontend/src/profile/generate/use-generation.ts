import { useState } from 'react';
import type { MemoryStats } from '../../../../shared/memory-stats.js';
import type { ModelProvider } from '../../../../shared/models/catalog.js';
import type { GeneratedSummary } from '../../../../shared/profile.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { generateSummary } from './generate-summary.js';
import { type GenerationStep, PROFILE_GENERATION_STEPS } from './generation-steps.js';

type StepStates = Partial<Record<GenerationStep['id'], StepState>>;
export type StepState = { status: 'pending' | 'running' | 'completed' | 'error'; details?: string };

/** Writes the profile anew while the steps of that are shown one after the other. */
export function useGeneration(stats: MemoryStats | null) {
  const [states, setStates] = useState<StepStates>({});
  const { attempt, isRunning } = useAttempts((failure) => failure && setStates(withFailure(failure)));
  const [generated, setGenerated] = useState<GeneratedSummary | null>(null);

  async function runSteps(provider: ModelProvider): Promise<void> {
    const mark = (id: GenerationStep['id'], state: StepState) =>
      setStates((known) => ({ ...known, [id]: state }));
    const answer = generateSummary({ provider });
    const isAnswered = answer.then(
      () => {},
      (error) => console.error('Analysis failed:', error),
    );
    for (const { id, describe, shownMs } of PROFILE_GENERATION_STEPS) {
      mark(id, { status: 'running' });
      // Nobody waits for a step to be shown once the answer is there.
      await (shownMs ? Promise.race([isAnswered, pause(shownMs)]) : answer);
      mark(id, { status: 'completed', details: describe(stats) });
    }
    setGenerated(await answer);
  }

  return {
    states,
    isGenerating: isRunning(),
    generated,
    generate: (provider: ModelProvider) =>
      attempt({ otherwise: 'AI analysis failed' }, () => runSteps(provider)),
  };
}

/** The step that was shown when it failed tells why. */
function withFailure(details: string): (states: StepStates) => StepStates {
  const explain = (state: StepState): StepState =>
    state.status === 'running' ? { status: 'error', details } : state;
  return (states) => Object.fromEntries(Object.entries(states).map(([id, state]) => [id, explain(state)]));
}

function pause(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}
