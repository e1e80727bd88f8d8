import { useState } from 'react';
import type { GeneratedSummary, SummaryRequest } from '../../../../shared/profile.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { generateSummary } from './generate-summary.js';

/** The last portrait that a model has written on this screen, and whether the profile has taken it up. */
export function useSummaryRun() {
  const [generated, setGenerated] = useState<GeneratedSummary | null>(null);
  const [isPromoted, setIsPromoted] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);

  const generate = (request: SummaryRequest) =>
    attempt({ otherwise: 'Generate failed ({status})' }, async () => {
      setGenerated(null);
      const answer = await generateSummary(request);
      setGenerated(answer);
      setIsPromoted(answer.canonicalPromotion.promoted);
    });

  return { isGenerating: isRunning(), generated, isPromoted, setIsPromoted, error, generate };
}
