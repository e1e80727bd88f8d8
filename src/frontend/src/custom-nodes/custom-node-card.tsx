import { Trash2 } from 'lucide-react';
import type { CustomNodeDefinition } from '../../../shared/custom-nodes.js';
import { sendJson } from '../lib/api.js';
import { confirm } from '../lib/confirm.js';
import { failWith } from '../lib/explain-failure.js';
import { openFlowsSubView, openView, useNavigation } from '../lib/navigation.js';
import { Button } from '../lib/ui/button.js';
import { Code } from '../lib/ui/code.js';
import { Disclosure } from '../lib/ui/disclosure.js';
import { Dot } from '../lib/ui/dot.js';
import { reloadAnswers } from '../lib/use-answer.js';

export function CustomNodeCard({ node }: { node: CustomNodeDefinition }) {
  const { id, name, version, description, path } = node;
  return (
    <Disclosure
      icon={<Dot tone="good" />}
      title={name}
      badge={<span className="text-ink-faint text-sm">v{version}</span>}
      brief={description && <p className="text-ink-soft">{description}</p>}
      actions={
        <Button size="small" onClick={() => putOnCanvas(id)}>
          Use on canvas
        </Button>
      }
    >
      <div className="flex flex-col items-start gap-3 text-sm">
        <p>
          Node ID: <Code>{id}</Code>
        </p>
        <p className="break-all text-ink-faint">Path: {path}</p>
        <p className="text-ink-soft">
          This custom node will be automatically registered and available in the Flows canvas.
        </p>
        <Button look="danger" onClick={() => askToDelete(node)}>
          <Trash2 /> Delete Node
        </Button>
      </div>
    </Disclosure>
  );
}

/** The canvas takes it as soon as it is there. */
function putOnCanvas(id: string): void {
  useNavigation.setState({ initialCustomNodeId: id });
  openFlowsSubView('flows');
  openView('flows');
}

async function askToDelete({ id, name }: CustomNodeDefinition): Promise<void> {
  const isDeleted = await confirm({
    title: `Are you sure you want to delete the custom node "${name}"?`,
    message:
      'This will:\n• Delete the node files\n• Delete associated builder chat sessions\n• Leave its nodes in your graphs with nothing to show\n\nThis action cannot be undone.',
    confirmLabel: 'Delete Node',
    isDestructive: true,
    work: () =>
      sendJson('DELETE', `/api/custom-nodes/${encodeURIComponent(id)}?deleteBuilderChats=true`).catch(
        failWith('Failed to delete node'),
      ),
  });
  if (isDeleted) await reloadAnswers('/api/custom-nodes/', '/api/custom-node-builders/');
}
