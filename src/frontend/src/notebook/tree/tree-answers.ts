import { useQueries } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { NotebookTree, NotebookTreeRow } from '../../../../shared/notebook.js';
import { getJson } from '../../lib/api.js';
import { answers } from '../../lib/use-answer.js';
import { type FolderNames, keyOf } from '../locations.js';
import { NOTEBOOK } from '../notebook-requests.js';

export type TreeFolder = NotebookTree['domains'][number];

const ROWS = `${NOTEBOOK}/tree/pages`;
/** A folder of many thousand pages shows its newest while the others are on their way. */
const FIRST_ROWS = 200;

type OpenFolder = { names: FolderNames; pageCount: number };

export function treePath(profileId: string): string {
  return `${NOTEBOOK}/tree?profileId=${encodeURIComponent(profileId)}`;
}

/** The pages of folders and subfolders, by `keyOf` their names; none for those that are not loaded yet. */
export function useTreeRows(profileId: string, folders: OpenFolder[]): ReadonlyMap<string, NotebookTreeRow[]> {
  const all = useRows(folders.map(({ names }) => rowsPath(profileId, names)));
  const large = folders.map(({ names, pageCount }, index) =>
    pageCount > FIRST_ROWS && !all[index] ? `${rowsPath(profileId, names)}&limit=${FIRST_ROWS}` : null,
  );
  const first = useRows(large);
  const keys = folders.map(({ names }) => keyOf(names));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the lists change when an answer does
  return useMemo(
    () => new Map(keys.flatMap((key, index) => {
      const rows = all[index] ?? first[index];
      return rows ? [[key, rows]] : [];
    })),
    [...keys, ...all, ...first],
  );
}

/** One page has another title: nothing else in the tree is asked for again. */
export function showTitleInTree({ id, title }: { id: string; title: string }): void {
  answers.setQueriesData<NotebookTreeRow[]>(
    { predicate: ({ queryKey: [path] }) => String(path).startsWith(ROWS) },
    (rows) => rows?.map((row) => (row[0] === id ? [id, title, ...row.slice(2)] : row)),
  );
}

function useRows(paths: (string | null)[]): (NotebookTreeRow[] | undefined)[] {
  const queries = paths.map((path) => ({
    queryKey: [path],
    queryFn: ({ signal }: { signal: AbortSignal }) => getJson<NotebookTreeRow[]>(path!, { signal }),
    enabled: path !== null,
  }));
  return useQueries({ queries }, answers).map(({ data }) => data);
}

function rowsPath(profileId: string, [domain = '', subdomain = '']: FolderNames): string {
  return `${ROWS}?${new URLSearchParams({ profileId, domain, subdomain })}`;
}
