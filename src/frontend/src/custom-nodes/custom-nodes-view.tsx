import { Puzzle } from 'lucide-react';
import { useState } from 'react';
import type { CustomNodeList } from '../../../shared/custom-nodes.js';
import { Button } from '../lib/ui/button.js';
import { Screen } from '../lib/ui/screen.js';
import { EmptyState, ErrorState, LoadingState } from '../lib/ui/states.js';
import { reloadAnswers, useAnswer } from '../lib/use-answer.js';
import { CustomNodeBuilderView } from './custom-node-builder-view.js';
import { CustomNodeCard } from './custom-node-card.js';

/** The kinds of nodes that the user has made for the canvas. */
export function CustomNodesView() {
  const { data, error, isLoading, reload } = useAnswer<CustomNodeList>('/api/custom-nodes/list');
  const [isBuilding, setIsBuilding] = useState(false);

  if (isBuilding) {
    const close = () => {
      setIsBuilding(false);
      void reloadAnswers('/api/custom-nodes/');
    };
    return <CustomNodeBuilderView onBack={close} />;
  }
  const nodes = data?.nodes ?? [];
  return (
    <Screen
      title="Custom Nodes"
      description="Manage custom canvas nodes for displaying MCP server tool results."
      actions={
        <>
          <Button look={nodes.length > 0 ? 'primary' : 'secondary'} onClick={() => setIsBuilding(true)}>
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
          hint="Create custom nodes to display MCP Server tool results in a specialized format."
          action={
            <Button look="primary" onClick={() => setIsBuilding(true)}>
              Create Your First Custom Node
            </Button>
          }
        />
      )}
      <div className="flex flex-col gap-3">
        {nodes.map((node) => (
          <CustomNodeCard key={node.id} node={node} />
        ))}
      </div>
    </Screen>
  );
}
