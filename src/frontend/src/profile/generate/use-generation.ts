import { useState } from 'react';
import type { MemoryStats } from '../../../../shared/memory-stats.js';
import type { ModelProvider } from '../../../../shared/models/catalog.js';
import type { GeneratedSummary } from '../../../../shared/profile.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { generateSummary } from './generate-summary.js';
import { type GenerationStep, PROFILE_GENERATION_STEPS } from './generation-steps.js';

export type StepState = { status: 'pending' | 'running' | 'completed' | 'error'; details?: string };

/** Writes the profile anew while the steps of that are shown one after the other. */
export function useGeneration(stats: MemoryStats | null) {
  const [states, setStates] = useState<Partial<Record<GenerationStep['id'], StepState>>>({});
  const [isGenerating, setIsGenerating] = useState(false);
  const [generated, setGenerated] = useState<GeneratedSummary | null>(null);

  async function generate(provider: ModelProvider): Promise<void> {
    const mark = (id: GenerationStep['id'], state: StepState) =>
      setStates((known) => ({ ...known, [id]: state }));
    setIsGenerating(true);
    const answer = generateSummary({ provider });
    const isAnswered = answer.then(
      () => {},
      () => {},
    );
    for (const { id, describe, shownMs } of PROFILE_GENERATION_STEPS) {
      mark(id, { status: 'running' });
      try {
        // Nobody waits for a step to be shown once the answer is there.
        await (shownMs ? Promise.race([isAnswered, pause(shownMs)]) : answer);
      } catch (error) {
        console.error('Analysis failed:', error);
        mark(id, { status: 'error', details: errorMessage(error) || 'Unknown error' });
        setIsGenerating(false);
        return;
      }
      mark(id, { status: 'completed', details: describe(stats) });
    }
    setGenerated(await answer);
    setIsGenerating(false);
  }

  return { states, isGenerating, generated, generate };
}

function pause(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}
