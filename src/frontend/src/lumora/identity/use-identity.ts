import { useQuery } from '@tanstack/react-query';
import { answers, NEVER_FRESH_MS } from '#lib/server/use-answer.js';
import { loadIdentity } from './load-identity.js';

const IDENTITY = { queryKey: ['/api/lumora/identity'], queryFn: loadIdentity };

/** For whoever will show her soon. */
export const loadIdentityAhead = () => void answers.prefetchQuery(IDENTITY);

/**
 * The parts come together, so that the solar system is built once for all of them. For `freshForMs`, a known answer is not asked
 * for again.
 */
export function useIdentity({ freshForMs = NEVER_FRESH_MS } = {}) {
  const { data, error, refetch } = useQuery({ ...IDENTITY, staleTime: freshForMs }, answers);
  return {
    identity: data ?? null,
    error: error?.message ?? null,
    reload: async () => void (await refetch()),
  };
}
