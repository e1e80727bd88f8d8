import { useState } from 'react';
import { errorMessage } from '../../../../shared/unknown-values.js';
import type {
  ResearchAnswer,
  ResearchCandidate,
  ResearchRequest,
} from '../../../../shared/writing-sources.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { askWriting } from '../state/writing-requests.js';
import { readPageSource } from './new-source.js';

export type Research = ReturnType<typeof useResearch>;

export type ResearchSettings = {
  narrowDirection: string;
  /** As typed, with commas or line breaks between. */
  excludedDomains: string;
  resultCount: number;
  searchDepth: NonNullable<ResearchRequest['searchDepth']>;
};

const RANKING_FAILED = 'Ranking step failed — showing raw candidates without rationales.';

/** Looks for web pages that could serve the open piece as sources. */
export function useResearch() {
  const writing = useWriting();
  const pieceId = usePiece().id;
  const [settings, setSettings] = useState<ResearchSettings>({
    narrowDirection: '',
    excludedDomains: '',
    resultCount: 10,
    searchDepth: 'thorough',
  });
  const [answer, setAnswer] = useState<ResearchAnswer | null>(null);
  const [isRunning, setIsRunning] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const [adding, setAdding] = useState<ReadonlySet<string>>(new Set());

  async function run(): Promise<void> {
    if (isRunning) return;
    setIsRunning(true);
    setError(null);
    try {
      const body: ResearchRequest = {
        ...settings,
        pieceId,
        excludedDomains: readDomains(settings.excludedDomains),
      };
      // What was typed into the brief a moment ago counts.
      if (await writing.saveAll()) {
        setAnswer(await askWriting('/api/content/research', { failure: 'Research failed', body }));
      }
    } catch (error) {
      setAnswer(null);
      setError(errorMessage(error) || 'Research failed');
    } finally {
      setIsRunning(false);
    }
  }

  async function add({ url, title, snippet }: ResearchCandidate): Promise<void> {
    if (adding.has(url)) return;
    setAdding((all) => new Set(all).add(url));
    try {
      const fallback = { label: title || url, content: snippet, sourceUrl: url };
      await writing.addSource(pieceId, await readPageSource(url, title || url, fallback));
    } catch (error) {
      setError(errorMessage(error) || 'Failed to add source');
    } finally {
      setAdding((all) => new Set([...all].filter((other) => other !== url)));
    }
  }

  const message = [answer?.message, answer?.rankingFailed && RANKING_FAILED].filter(Boolean).join(' · ');
  return {
    settings,
    change: (changes: Partial<ResearchSettings>) => setSettings({ ...settings, ...changes }),
    answer,
    message,
    error,
    isRunning,
    run,
    add,
    isAdding: (url: string) => adding.has(url),
  };
}

export function readDomains(text: string): string[] {
  return text
    .split(/[,\n]/)
    .map((part) =>
      part
        .trim()
        .toLowerCase()
        .replace(/^https?:\/\//, '')
        .replace(/\/.*/, ''),
    )
    .filter(Boolean);
}
