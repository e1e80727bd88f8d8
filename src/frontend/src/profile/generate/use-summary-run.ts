import { useState } from 'react';
import type { GeneratedSummary, SummaryRequest } from '../../../../shared/profile.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { generateSummary } from './generate-summary.js';

/** The last portrait that a model has written on this screen, and whether the profile has taken it up. */
export function useSummaryRun() {
  const [isGenerating, setIsGenerating] = useState(false);
  const [generated, setGenerated] = useState<GeneratedSummary | null>(null);
  const [isPromoted, setIsPromoted] = useState(false);
  const [error, setError] = useState<string | null>(null);

  async function generate(request: SummaryRequest): Promise<void> {
    setIsGenerating(true);
    setError(null);
    setGenerated(null);
    try {
      const answer = await generateSummary(request);
      setGenerated(answer);
      setIsPromoted(answer.canonicalPromotion.promoted);
    } catch (error) {
      setError(errorMessage(error) || 'Generation failed');
    }
    setIsGenerating(false);
  }

  return { isGenerating, generated, isPromoted, setIsPromoted, error, generate };
}
