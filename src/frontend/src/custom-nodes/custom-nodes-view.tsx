/*
 * Lists the user's custom nodes as cards and switches to the builder in the same place when one is
 * to be made or changed. Nodes and builder sessions come from two separate answers, which are
 * matched here by node id. A single state decides between list and builder, and closing the
 * builder asks for the nodes anew, since they may have changed there.
 */
import { Puzzle } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Screen } from '#lib/ui/screen.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import type { BuilderListAnswer } from '#shared/graph/ai-builders.js';
import { type CustomNodeList, toCustomNodeId } from '#shared/graph/custom-nodes.js';
import { textOf } from '#shared/values/unknown-values.js';
import { CustomNodeBuilderView } from './custom-node-builder-view.js';
import { CustomNodeCard } from './custom-node-card.js';

type Start = ComponentProps<typeof CustomNodeBuilderView>['start'];

/** The kinds of nodes that the user has made for the canvas. */
export function CustomNodesView() {
  const { data, error, isLoading, reload } = useAnswer<CustomNodeList>('/api/custom-nodes/list');
  // Falls back to an empty list while the sessions load or if they fail, so the cards appear all
  // the same, just without "Change it".
  const sessions = useAnswer<BuilderListAnswer>('/api/custom-node-builders/list').data?.builders ?? [];
  // Null shows the list and any object the builder. An empty object opens it with no start given,
  // 'new' comes from the empty state, and a sessionId from a card.
  const [building, setBuilding] = useState<{ start?: Start } | null>(null);

  // This return has to stay below the hooks above, which must run in the same order at every
  // render.
  if (building) {
    const close = () => {
      setBuilding(null);
      void reloadAnswers('/api/custom-nodes/');
    };
    return <CustomNodeBuilderView {...building} onBack={close} />;
  }
  // Also empty while loading, which is why the empty state further down checks data as well.
  const nodes = data?.nodes ?? [];
  return (
    <Screen
      title="Custom Nodes"
      description="Manage custom canvas nodes for displaying MCP server tool results."
      actions={
        <>
          <Button look={nodes.length > 0 ? 'primary' : 'secondary'} onClick={() => setBuilding({})}>
            Custom Node Builder
          </Button>
          <Button onClick={reload}>Reload Nodes</Button>
        </>
      }
    >
      {isLoading && <LoadingState label="Loading custom nodes..." />}
      {error && <ErrorState title="Your custom nodes could not be loaded" message={error} onRetry={reload} />}
      {data && nodes.length === 0 && !error && (
        <EmptyState
          icon={<Puzzle />}
          title="No Custom Nodes Found"
          hint="Create custom nodes to display MCP Server tool results in a specialized format: a weather card, your open to-dos, the plants of a bed."
          action={
            <Button look="primary" onClick={() => setBuilding({ start: 'new' })}>
              Create Your First Custom Node
            </Button>
          }
        />
      )}
      <ul className="grid @2xl:grid-cols-2 @5xl:grid-cols-3 gap-5">
        {nodes.map((node) => {
          // A session knows its node only by name, so the name is turned into an id before
          // comparing. Where several sessions fit, the first in the list is taken.
          const session = sessions.find(({ nodeName }) => toCustomNodeId(textOf(nodeName)) === node.id);
          return (
            <CustomNodeCard
              key={node.id}
              node={node}
              onChange={session && (() => setBuilding({ start: { sessionId: session.id } }))}
            />
          );
        })}
      </ul>
    </Screen>
  );
}
