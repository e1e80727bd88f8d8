/*
 * Searches the web for the open piece and turns chosen candidates into sources. `run` saves the
 * piece first, then starts the errand with the settings, and the result of that errand is what the
 * screen gets as `answer`. `add` reads the page of one candidate and stores it with the piece.
 * Both report failures into the same `error`, so the screen has one place to show them.
 */
import { useState } from 'react';
import { splitEntries } from '#lib/forms/split-entries.js';
import { useForm } from '#lib/forms/use-form.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { useErrand } from '#lib/work/use-errand.js';
import type { ResearchAnswer, ResearchCandidate, ResearchRequest } from '#shared/writing/writing-sources.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { nameStep } from '../state/writing-requests.js';
import { readPageSource } from './new-source.js';

export type Research = ReturnType<typeof useResearch>;

type ResearchSettings = {
  narrowDirection: string;
  /** As typed, with commas or line breaks between. */
  excludedDomains: string;
  resultCount: number;
  searchDepth: NonNullable<ResearchRequest['searchDepth']>;
};

const START: ResearchSettings = {
  narrowDirection: '',
  excludedDomains: '',
  resultCount: 10,
  searchDepth: 'thorough',
};

const RANKING_FAILED = 'Ranking step failed — showing raw candidates without rationales.';

/** Looks for web pages that could serve the open piece as sources. */
export function useResearch() {
  const writing = useWriting();
  const pieceId = usePiece().id;
  const { values: settings, change } = useForm({ name: `research/${pieceId}`, stored: START });
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const search = useErrand<ResearchAnswer>(nameStep('research', pieceId), {
    path: '/api/content/research',
    failure: { otherwise: 'Research failed (HTTP {status})', elsewhere: 'No sources were found' },
    tell: setError,
  });
  const answer = search.result;

  async function run(): Promise<void> {
    // `excludedDomains` has to come after the spread: the settings hold it as typed text, and the
    // request takes a list.
    const body: ResearchRequest = {
      ...settings,
      pieceId,
      excludedDomains: readDomains(settings.excludedDomains),
    };
    // What was typed into the brief a moment ago counts.
    if (await writing.saveAll()) await search.start(body);
  }

  const add = ({ url, title, snippet }: ResearchCandidate) =>
    attempt(
      { otherwise: 'Failed to add source' },
      async () => {
        // A candidate without a title goes by its address. The snippet of the search is handed
        // along as the content of the fallback.
        const fallback = { label: title || url, content: snippet, sourceUrl: url };
        await writing.addSource(pieceId, await readPageSource(url, title || url, fallback));
      },
      url,
    );

  const message = joinFacts(answer?.message, answer?.rankingFailed && RANKING_FAILED);
  return {
    settings,
    change,
    answer,
    message,
    error,
    search,
    run,
    add,
    isAdding: isRunning,
  };
}

function readDomains(text: string): string[] {
  return splitEntries(text)
    .map((address) =>
      address
        .toLowerCase()
        .replace(/^https?:\/\//, '')
        .replace(/\/.*/, ''),
    )
    .filter(Boolean);
}
