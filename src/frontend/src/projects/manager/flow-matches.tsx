import { MessageSquareText } from 'lucide-react';
import { useAnswer } from '#lib/server/use-answer.js';
import { ItemList } from '#lib/ui/list/item-list.js';
import { EmptyState } from '#lib/ui/states.js';
import { raise } from '#lib/window/window-events.js';
import { useSettled } from '#lib/work/use-settled.js';
import type { GraphSearchAnswer, GraphSearchMatch } from '#shared/graph/graph-search.js';

const MIN_LENGTH = 2;
const MAX_RESULTS = 100;

/** Where something was said in any project, once the user pauses. `matches` is null while nobody knows. */
export function useFlowMatches(text: string) {
  const query = useSettled(text);
  const isTooShort = query.length < MIN_LENGTH;
  const path = `/api/projects/search-graphs?q=${encodeURIComponent(query)}&limit=${MAX_RESULTS}`;
  const { data, error, reload } = useAnswer<GraphSearchAnswer>(isTooShort ? null : path);
  return { query, isTooShort, matches: data?.results ?? null, error, reload };
}

/** A click opens the canvas on which it was said. */
export function FlowMatches({ found }: { found: ReturnType<typeof useFlowMatches> }) {
  const { query, isTooShort, matches, error, reload } = found;
  if (isTooShort) return <EmptyState title="Type two letters or more" />;
  return (
    <ItemList
      id="projects"
      label="Found in conversations"
      query={query}
      items={matches}
      itemKey={({ graphId, nodeId, field }) => `${graphId} ${nodeId} ${field}`}
      onOpen={open}
      error={error}
      onRetry={reload}
      empty={<EmptyState title="Nobody has said that in your projects" />}
      row={({ projectName, snippet }) => ({
        title: projectName,
        detail: snippet,
        icon: <MessageSquareText />,
      })}
    />
  );
}

function open({ projectId, graphId }: GraphSearchMatch): void {
  raise('kestrelbay:open-project-graph', { projectId, graphId });
}
