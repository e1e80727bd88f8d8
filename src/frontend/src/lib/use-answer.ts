import { QueryClient, useQuery } from '@tanstack/react-query';
import { getJson } from './api.js';

/**
 * What the server has answered, kept once for each address: a screen that opens again shows the known answer at once
 * and asks anew behind it.
 */
export const answers = new QueryClient({
  defaultOptions: {
    queries: {
      // The server is on this computer: where it fails once it fails again, and no network is needed to reach it.
      retry: false,
      networkMode: 'always',
      refetchOnWindowFocus: false,
    },
  },
});

type Answer<T> = {
  /** The last answer, also while a newer one is on its way or has failed. */
  data: T | null;
  error: string | null;
  /** True until there is an answer or an error. */
  isLoading: boolean;
  reload: () => Promise<void>;
};

/** The answer of a route, asked for when the component appears and whenever the path changes; none for null. */
export function useAnswer<T>(path: string | null): Answer<T> {
  const { data, error, isLoading, refetch } = useQuery({
    queryKey: [path],
    queryFn: ({ signal }) => getJson<T>(path!, { signal }),
    enabled: path !== null,
  });
  return {
    data: data ?? null,
    error: error?.message ?? null,
    isLoading,
    reload: async () => void (await refetch()),
  };
}

/** After a change: asks again for all that is shown from the addresses that begin so, and forgets the rest. */
export async function reloadAnswers(...beginnings: string[]): Promise<void> {
  await answers.invalidateQueries({
    predicate: ({ queryKey: [path] }) => beginnings.some((beginning) => String(path).startsWith(beginning)),
  });
}

/** Where a change answers with the new state, it is shown without asking again. */
export function setAnswer<T>(path: string, change: (known: T | null) => T | null): void {
  answers.setQueryData<T | null>([path], (known) => change(known ?? null) ?? undefined);
}
