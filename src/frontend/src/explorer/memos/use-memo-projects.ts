import type { Memo } from '#shared/memory/memos.js';
import { useAllProjects } from '../../projects/project-list.js';

const TAG = 'project:';
/** Stands in place of the project where a memo belongs to no single one. */
export const GLOBAL = 'global';
export const OF_NO_SINGLE_PROJECT = 'of several projects, or of none';

/** Tells which projects a memo sums up. Those that are gone have no name any more, and an id would tell nobody anything. */
export function useMemoProjects(): (memo: Pick<Memo, 'tags'>) => string {
  const { data: projects } = useAllProjects();
  return ({ tags = [] }) => {
    const named = tags.filter((tag) => tag.startsWith(TAG)).map((tag) => tag.slice(TAG.length));
    if (named.length === 0) return GLOBAL;
    return named
      .map((id) => projects?.find((project) => project.id === id)?.name ?? (id.startsWith('proj_') ? '' : id))
      .filter(Boolean)
      .join(', ');
  };
}
