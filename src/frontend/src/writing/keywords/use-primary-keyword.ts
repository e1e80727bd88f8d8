/*
 * Runs the search for a main keyword and gathers what its tab shows. A run first saves the piece,
 * then starts an errand with the piece's id, the narrowing text and the seed settings. The answer
 * is read from the errand itself, while errors arrive through tell.
 */
import { useState } from 'react';
import { joinFacts } from '#lib/words/join-facts.js';
import { useErrand } from '#lib/work/use-errand.js';
import { listOf } from '#shared/values/unknown-values.js';
import type {
  DroppedSeed,
  PrimaryKeywordAnswer,
  PrimaryKeywordRequest,
} from '#shared/writing/writing-sources.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { nameStep } from '../state/writing-requests.js';
import type { SeedSettings } from './use-related-keywords.js';

/** Finds the phrase that the piece should be found by. */
export function usePrimaryKeyword(settings: SeedSettings) {
  const writing = useWriting();
  const pieceId = usePiece().id;
  const [narrowSearch, setNarrowSearch] = useState('');
  const [error, setError] = useState<string | null>(null);
  // The piece's id is part of the step's name, which ties the errand to this piece.
  const search = useErrand<PrimaryKeywordAnswer>(nameStep('semrush/suggest-primary', pieceId), {
    path: '/api/content/semrush/suggest-primary',
    failure: { otherwise: 'Suggest failed (HTTP {status})', elsewhere: 'No keyword was suggested' },
    tell: setError,
  });
  const answer = search.result;

  async function suggest(): Promise<void> {
    const body: PrimaryKeywordRequest = { pieceId, narrowSearch, ...settings };
    // The request carries the id and not the text of the piece, so unsaved edits have to be stored
    // first. If saveAll does not succeed, no search starts.
    if (await writing.saveAll()) await search.start(body);
  }

  return {
    narrowSearch,
    setNarrowSearch,
    answer,
    // Where all seeds held a name, the server tells which.
    droppedSeeds: answer?.droppedSeeds ?? (listOf(search.failure?.droppedSeeds) as DroppedSeed[]),
    message: describeAnswer(answer),
    error,
    search,
    suggest,
  };
}

/**
 * A failed ranking takes the place of the answer's own message. Of the seed errors just the first
 * two are named, so five errors still give a short notice. Without an answer both parts are empty.
 */
function describeAnswer(answer: PrimaryKeywordAnswer | null): string {
  const { rankingFailed, message, fetchErrors = [] } = answer ?? {};
  return joinFacts(
    rankingFailed ? 'Ranking step failed — showing raw Semrush results sorted by volume.' : message,
    fetchErrors.length > 0 && `Some seeds errored: ${fetchErrors.slice(0, 2).join('; ')}`,
  );
}
