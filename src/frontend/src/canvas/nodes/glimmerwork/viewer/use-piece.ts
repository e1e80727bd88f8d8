/*
 * Loads one piece by its slug and returns the piece or a readable problem, starting over when the
 * slug changes.
 */
import { useEffect, useState } from 'react';
import type { GlimmerworkPiece } from '../../../../../../shared/glimmerwork.js';
import { errorMessage } from '../../../../../../shared/unknown-values.js';
import { ApiError, getJson } from '../../../../lib/api.js';

type Loaded = { piece?: GlimmerworkPiece; problem?: string };

/** A piece of the library; neither the piece nor a problem while it loads. */
export function usePiece(slug: string): Loaded {
  const [loaded, setLoaded] = useState<Loaded>({});
  useEffect(() => {
    // Aborted on a change of slug or on unmount. The check before `setLoaded` then drops a late
    // answer, and also the error that the abort itself causes.
    const left = new AbortController();
    // Clears the former piece at once, so that it is not shown under the new slug.
    setLoaded({});
    getJson<GlimmerworkPiece>(`/api/glimmerwork/piece/${encodeURIComponent(slug)}`, { signal: left.signal })
      .then((piece) => ({ piece }))
      .catch((error) => ({ problem: describeProblem(error) }))
      .then((next) => !left.signal.aborted && setLoaded(next));
    return () => left.abort();
  }, [slug]);
  return loaded;
}

function describeProblem(error: unknown): string {
  if (error instanceof ApiError) return `HTTP ${error.status}`;
  return errorMessage(error) || 'Failed to load piece';
}
