import { useCallback, useEffect, useRef, useState } from 'react';
import { errorMessage } from '../../../shared/records.js';
import { getJson } from './api.js';

/** Loads a route's answer when the component appears and whenever the path changes. */
export function useRequest<T>(path: string) {
  const [state, setState] = useState<{ data: T | null; error: string | null; isLoading: boolean }>({
    data: null,
    error: null,
    isLoading: true,
  });
  const lastRequest = useRef(0);

  const reload = useCallback(async () => {
    const request = ++lastRequest.current;
    // An answer to an older question must not replace the newer one.
    const isCurrent = () => request === lastRequest.current;
    setState((state) => ({ ...state, error: null, isLoading: true }));
    try {
      const data = await getJson<T>(path);
      if (isCurrent()) setState({ data, error: null, isLoading: false });
    } catch (error) {
      if (isCurrent()) setState((state) => ({ ...state, error: errorMessage(error), isLoading: false }));
    }
  }, [path]);

  useEffect(() => {
    void reload();
    return () => {
      lastRequest.current++;
    };
  }, [reload]);

  return { ...state, reload };
}
