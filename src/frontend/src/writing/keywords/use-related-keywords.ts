import { useState } from 'react';
import { errorMessage } from '../../../../shared/unknown-values.js';
import type {
  KeywordsAnswer,
  KeywordsRequest,
  SeedsAnswer,
  SeedsRequest,
} from '../../../../shared/writing-sources.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { askWriting } from '../state/writing-requests.js';

export type SeedSettings = { seedCount: number; filterBrandNames: boolean };

export const MAX_SEEDS = 20;

/** Finds phrases that people search for beside the main one, from seeds that the user chooses. */
export function useRelatedKeywords(settings: SeedSettings) {
  const writing = useWriting();
  const pieceId = usePiece().id;
  const [seeds, setSeeds] = useState<string[]>([]);
  const [answer, setAnswer] = useState<KeywordsAnswer | null>(null);
  const [error, setError] = useState<string | null>(null);
  const [isFanningOut, setIsFanningOut] = useState(false);
  const [isSuggesting, setIsSuggesting] = useState(false);

  async function fanOut(): Promise<void> {
    if (isFanningOut) return;
    setIsFanningOut(true);
    setError(null);
    try {
      if (!(await writing.saveAll())) return;
      const body: SeedsRequest = { pieceId, ...settings };
      const found = await askWriting<SeedsAnswer>('/api/content/semrush/extract-seeds', {
        failure: 'Fan out failed',
        body,
      });
      // Phrases typed meanwhile stay.
      setSeeds((known) => mergeSeeds(known, found.seeds ?? []));
    } catch (error) {
      setError(errorMessage(error) || 'Fan out failed');
    } finally {
      setIsFanningOut(false);
    }
  }

  async function suggest(): Promise<void> {
    if (isSuggesting) return;
    if (seeds.length === 0) return setError('Add at least one seed phrase to search');
    setIsSuggesting(true);
    setError(null);
    try {
      const body: KeywordsRequest = { seeds, limit: 30 };
      setAnswer(await askWriting('/api/content/semrush/suggest', { failure: 'Suggest failed', body }));
    } catch (error) {
      setAnswer(null);
      setError(errorMessage(error) || 'Suggest failed');
    } finally {
      setIsSuggesting(false);
    }
  }

  return { seeds, setSeeds, answer, error, isFanningOut, isSuggesting, fanOut, suggest };
}

/** Up to as many as the server takes. */
export function mergeSeeds(known: string[], found: string[]): string[] {
  const seeds = [...known];
  for (const seed of found) {
    const isKnown = seeds.some((other) => other.toLowerCase() === seed.toLowerCase());
    if (!isKnown && seeds.length < MAX_SEEDS) seeds.push(seed);
  }
  return seeds;
}
