/*
 * Finds related keywords in two independent steps. Fanning out saves the piece and runs an errand
 * that proposes seeds, which are merged into the user's list. Suggesting sends that list as a
 * plain request and keeps the answer in local state; it uses neither the piece nor the seed
 * settings. Both steps write to the same error.
 */
import { useState } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { useErrand } from '#lib/work/use-errand.js';
import type {
  KeywordsAnswer,
  KeywordsRequest,
  SeedsAnswer,
  SeedsRequest,
} from '#shared/writing/writing-sources.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { askWriting, nameStep } from '../state/writing-requests.js';

export type SeedSettings = { seedCount: number; filterBrandNames: boolean };

/**
 * Bounds the tag input and mergeSeeds alike, so that typed and proposed seeds share one limit.
 */
export const MAX_SEEDS = 20;

/** Finds phrases that people search for beside the main one, from seeds that the user chooses. */
export function useRelatedKeywords(settings: SeedSettings) {
  const writing = useWriting();
  const pieceId = usePiece().id;
  const [seeds, setSeeds] = useState<string[]>([]);
  const [answer, setAnswer] = useState<KeywordsAnswer | null>(null);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const fanningOut = useErrand<SeedsAnswer>(nameStep('semrush/extract-seeds', pieceId), {
    path: '/api/content/semrush/extract-seeds',
    failure: { otherwise: 'Fan out failed (HTTP {status})', elsewhere: 'No related keywords were found' },
    tell: setError,
    // Phrases typed meanwhile stay.
    onDone: (found) => setSeeds((known) => mergeSeeds(known, found.seeds ?? [])),
  });

  async function fanOut(): Promise<void> {
    const body: SeedsRequest = { pieceId, ...settings };
    // The errand gets the piece's id and not its text, so it starts only once the edits are saved.
    if (await writing.saveAll()) await fanningOut.start(body);
  }

  async function suggest(): Promise<void> {
    // Stops before any request, and leaves an earlier answer in place.
    if (seeds.length === 0) return setError('Add at least one seed phrase to search');
    const body: KeywordsRequest = { seeds, limit: 30 };
    const work = async () =>
      setAnswer(await askWriting('/api/content/semrush/suggest', { failure: 'Suggest failed', body }));
    // A failed search clears the earlier answer, so old suggestions do not stand beside the new
    // error.
    if (!(await attempt({ otherwise: 'Suggest failed' }, work))) setAnswer(null);
  }

  return {
    seeds,
    setSeeds,
    answer,
    error,
    fanningOut,
    isSuggesting: isRunning(),
    fanOut,
    suggest,
  };
}

/** Up to as many as the server takes. */
export function mergeSeeds(known: string[], found: string[]): string[] {
  // Copied because the list passed in is React state and must not be changed in place.
  const seeds = [...known];
  for (const seed of found) {
    // Checked against the growing list, so repeats within found are dropped too: known "Running"
    // with found "running", "Trail", "trail" gives "Running", "Trail". Known seeds come first and
    // are never cut; once the limit is reached, further ones are passed over.
    const isKnown = seeds.some((other) => other.toLowerCase() === seed.toLowerCase());
    if (!isKnown && seeds.length < MAX_SEEDS) seeds.push(seed);
  }
  return seeds;
}
