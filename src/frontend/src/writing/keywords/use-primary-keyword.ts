import { useState } from 'react';
import type {
  DroppedSeed,
  PrimaryKeywordAnswer,
  PrimaryKeywordRequest,
} from '../../../../shared/writing-sources.js';
import { ApiError } from '../../lib/api.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { askWriting } from '../state/writing-requests.js';
import type { SeedSettings } from './use-related-keywords.js';

/** Finds the phrase that the piece should be found by. */
export function usePrimaryKeyword(settings: SeedSettings) {
  const writing = useWriting();
  const pieceId = usePiece().id;
  const [narrowSearch, setNarrowSearch] = useState('');
  const [answer, setAnswer] = useState<PrimaryKeywordAnswer | null>(null);
  const [droppedSeeds, setDroppedSeeds] = useState<DroppedSeed[]>([]);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);

  const suggest = () =>
    attempt({ otherwise: 'Suggest failed' }, async () => {
      setAnswer(null);
      setDroppedSeeds([]);
      if (!(await writing.saveAll())) return;
      const body: PrimaryKeywordRequest = { pieceId, narrowSearch, ...settings };
      const found = await askWriting<PrimaryKeywordAnswer>('/api/content/semrush/suggest-primary', {
        failure: 'Suggest failed',
        body,
      }).catch((error) => {
        // Where all seeds held a name, the server tells which.
        const dropped = error.cause instanceof ApiError ? error.cause.answer.droppedSeeds : null;
        setDroppedSeeds(Array.isArray(dropped) ? dropped : []);
        throw error;
      });
      setAnswer(found);
      setDroppedSeeds(found.droppedSeeds ?? []);
    });

  return {
    narrowSearch,
    setNarrowSearch,
    answer,
    droppedSeeds,
    message: describeAnswer(answer),
    error,
    isRunning: isRunning(),
    suggest,
  };
}

function describeAnswer(answer: PrimaryKeywordAnswer | null): string {
  const { rankingFailed, message, fetchErrors = [] } = answer ?? {};
  return [
    rankingFailed ? 'Ranking step failed — showing raw Semrush results sorted by volume.' : message,
    fetchErrors.length > 0 && `Some seeds errored: ${fetchErrors.slice(0, 2).join('; ')}`,
  ]
    .filter(Boolean)
    .join(' · ');
}
