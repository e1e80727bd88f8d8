import { useQuery } from '@tanstack/react-query';
import { answers } from '#lib/server/use-answer.js';
import { loadIdentity } from './load-identity.js';

/** The parts come together, so that the solar system is built once for all of them. */
export function useIdentity() {
  const { data, error, refetch } = useQuery(
    { queryKey: ['/api/lumora/identity'], queryFn: loadIdentity },
    answers,
  );
  return {
    identity: data ?? null,
    error: error?.message ?? null,
    reload: async () => void (await refetch()),
  };
}
