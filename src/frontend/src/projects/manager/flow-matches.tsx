import { MessageSquareText } from 'lucide-react';
import { useState } from 'react';
import { useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import { ItemList } from '#lib/ui/list/item-list.js';
import { Pager } from '#lib/ui/pager.js';
import { EmptyState } from '#lib/ui/states.js';
import { raise } from '#lib/window/window-events.js';
import { useSettled } from '#lib/work/use-settled.js';
import type { GraphSearchAnswer, GraphSearchMatch } from '#shared/graph/graph-search.js';

const MIN_LENGTH = 2;
const PAGE_SIZE = 100;
/** Their names are found, but not what was said in them. */
export const LEFT_OUT = 'Conversations in archived projects are left out.';

/** Where something was said in any project, once the user pauses. `matches` is null while nobody knows. */
export function useFlowMatches(text: string) {
  const query = useSettled(text);
  const isTooShort = query.length < MIN_LENGTH;
  const [leafed, setLeafed] = useState({ query, to: 1 });
  const page = leafed.query === query ? leafed.to : 1;
  const parameters = new URLSearchParams({
    q: query,
    limit: String(PAGE_SIZE),
    offset: String((page - 1) * PAGE_SIZE),
  });
  const path = `/api/projects/search-graphs?${parameters}`;
  const { data, error, reload } = useAnswer<GraphSearchAnswer>(isTooShort ? null : path);
  const last = useLastAnswer(data);
  return {
    query,
    isTooShort,
    matches: data?.results ?? null,
    total: isTooShort || last?.query !== query ? undefined : last.totalMatches,
    page,
    setPage: (to: number) => setLeafed({ query, to }),
    error,
    reload,
  };
}

/** A click opens the canvas where it was said. */
export function FlowMatches({ found }: { found: ReturnType<typeof useFlowMatches> }) {
  const { query, isTooShort, matches, total = 0, page, setPage, error, reload } = found;
  if (isTooShort) return <EmptyState title="Type two letters or more" />;
  return (
    <>
      <ItemList
        id="projects"
        label="Found in conversations"
        query={`${query} ${page}`}
        items={matches}
        itemKey={({ graphId, nodeId, field }) => `${graphId} ${nodeId} ${field}`}
        onOpen={open}
        error={error}
        onRetry={reload}
        empty={<EmptyState title="Nobody has said that in your projects" hint={LEFT_OUT} />}
        row={({ projectName, snippet }) => ({
          title: projectName,
          detail: snippet,
          icon: <MessageSquareText />,
        })}
      />
      <div className="border-line border-t py-1 empty:hidden">
        <Pager
          label="what was found in conversations"
          page={page}
          pageCount={Math.ceil(total / PAGE_SIZE)}
          onChange={setPage}
        />
      </div>
    </>
  );
}

function open({ projectId, graphId, nodeId }: GraphSearchMatch): void {
  raise('kestrelbay:open-project-graph', { projectId, graphId, nodeIds: [nodeId] });
}
