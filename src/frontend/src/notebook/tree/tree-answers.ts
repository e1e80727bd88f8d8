import { useQueries } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { getJson } from '#lib/server/api.js';
import { explainFailure, REASON_ALONE } from '#lib/server/explain-failure.js';
import { answers } from '#lib/server/use-answer.js';
import type { NotebookTree, NotebookTreeRow } from '#shared/notebook/notebook.js';
import { type FolderNames, keyOf } from '../locations.js';
import { NOTEBOOK } from '../notebook-requests.js';

export type TreeFolder = NotebookTree['domains'][number];

/** The pages of folders and subfolders, by `keyOf` their names. */
export type TreeRows = ReadonlyMap<string, readonly NotebookTreeRow[]>;

const ROWS = `${NOTEBOOK}/tree/pages`;
/** A folder of many thousand pages shows its newest while the others are on their way. */
const FIRST_ROWS = 200;

export function treePath(profileId: string): string {
  return `${NOTEBOOK}/tree?profileId=${encodeURIComponent(profileId)}`;
}

type LoadedRows = {
  rows: TreeRows;
  /** The first folder that could not be read, and would look empty. */
  unread?: { names: FolderNames; reason: string; reload: () => void };
};

/** What is loaded of these folders. */
export function useTreeRows(
  profileId: string,
  folders: { names: FolderNames; pageCount: number }[],
): LoadedRows {
  const paths = folders.map(({ names }) => rowsPath(profileId, names));
  const all = useRows(paths);
  const first = useRows(
    paths.map((path, index) =>
      folders[index]!.pageCount > FIRST_ROWS && !all[index]!.data ? `${path}&limit=${FIRST_ROWS}` : null,
    ),
  );
  const loaded = useUnchanged(
    folders.flatMap(({ names }, index) => [keyOf(names), all[index]!.data ?? first[index]!.data ?? null]),
  );
  const rows = useMemo(() => {
    const rows = new Map<string, readonly NotebookTreeRow[]>();
    for (let index = 0; index < loaded.length; index += 2) {
      const [key, list] = [loaded[index], loaded[index + 1]];
      if (typeof key === 'string' && Array.isArray(list)) rows.set(key, list);
    }
    return rows;
  }, [loaded]);
  const failed = all.findIndex(({ error, data }) => error && !data);
  if (failed < 0) return { rows };
  const { error, refetch } = all[failed]!;
  const reason = explainFailure(error, REASON_ALONE);
  return { rows, unread: { names: folders[failed]!.names, reason, reload: () => void refetch() } };
}

/** One page has another title: nothing else in the tree is asked for again. */
export function showTitleInTree({ id, title }: { id: string; title: string }): void {
  answers.setQueriesData<NotebookTreeRow[]>(
    { predicate: ({ queryKey: [path] }) => String(path).startsWith(ROWS) },
    (rows) => {
      const index = rows?.findIndex(([pageId]) => pageId === id) ?? -1;
      return index < 0 ? rows : rows!.with(index, [id, title, ...rows![index]!.slice(2)]);
    },
  );
}

function useRows(paths: (string | null)[]) {
  const queries = paths.map((path, index) => ({
    queryKey: path === null ? [null, index] : [path],
    queryFn: ({ signal }: { signal: AbortSignal }) => getJson<NotebookTreeRow[]>(path!, { signal }),
    enabled: path !== null,
    // Comparing many thousand rows with the old ones takes longer than drawing the few in sight.
    structuralSharing: false,
  }));
  return useQueries({ queries }, answers);
}

/** The same list for as long as it holds the same things. */
function useUnchanged<T>(list: T[]): T[] {
  const [known, setKnown] = useState(list);
  const isSame = list.length === known.length && list.every((item, index) => item === known[index]);
  if (!isSame) setKnown(list);
  return isSame ? known : list;
}

function rowsPath(profileId: string, [domain = '', subdomain = '']: FolderNames): string {
  return `${ROWS}?${new URLSearchParams({ profileId, domain, subdomain })}`;
}
