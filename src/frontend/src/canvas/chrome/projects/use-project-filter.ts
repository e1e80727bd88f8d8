import { useEffect, useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import type { ProjectCategory } from '#shared/projects/projects.js';
import { type ProjectFilter, parseProjectFilter } from './project-filter.js';

const KEY = STORAGE_KEYS.projectFilter;

/** The user's choice, also when they make it in another window. */
export function useProjectFilter() {
  const [filter, setFilter] = useState(() => parseProjectFilter(readStored(KEY)));

  const { data: categories } = useAnswer<ProjectCategory[]>('/api/projects/categories');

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

  // Its category may have been deleted since, in another window, too.
  const isGone = filter.type === 'category' && categories?.every(({ id }) => id !== filter.categoryId);
  return { filter: isGone ? parseProjectFilter(null) : filter, chooseFilter };
}
