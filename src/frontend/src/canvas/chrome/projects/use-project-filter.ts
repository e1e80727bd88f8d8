import { useEffect, useState } from 'react';
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import { type ProjectFilter, parseProjectFilter } from './project-filter.js';

const KEY = STORAGE_KEYS.projectFilter;

/** The user's choice, also when they make it in another window. */
export function useProjectFilter() {
  const [filter, setFilter] = useState(() => parseProjectFilter(readStored(KEY)));

  useEffect(() => {
    const follow = ({ key, newValue }: StorageEvent) => {
      if (key === KEY) setFilter(parseProjectFilter(newValue));
    };
    window.addEventListener('storage', follow);
    return () => window.removeEventListener('storage', follow);
  }, []);

  function chooseFilter(chosen: ProjectFilter): void {
    setFilter(chosen);
    store(KEY, JSON.stringify(chosen));
  }

  return { filter, chooseFilter };
}
