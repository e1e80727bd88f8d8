/*
 * Shows one custom node as an item of a list, with its picture, name, version and description, and
 * the buttons to use, change or delete it. The card keeps no state: using it hands the id to the
 * canvas, and changing it is left to the caller. Deleting sits inside the folded details, asks
 * first, and then has the cached answers loaded again so that lists built on them catch up.
 */
import { Trash2 } from 'lucide-react';
import { sendJson } from '#lib/server/api.js';
import { failWith } from '#lib/server/explain-failure.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Code } from '#lib/ui/code.js';
import { Folded } from '#lib/ui/folded.js';
import { SubjectItem, SubjectName } from '#lib/ui/subject.js';
import { confirm } from '#lib/window/confirm.js';
import type { CustomNodeDefinition } from '#shared/graph/custom-nodes.js';
import { NodePicture } from './node-picture.js';
import { putOnCanvas } from './put-on-canvas.js';

type CustomNodeCardProps = {
  /**
   * The whole definition is passed on to askToDelete, which needs the name for its question and
   * the id for its request.
   */
  node: CustomNodeDefinition;
  /** Goes on with the conversation in which it was built, where there is one. */
  onChange?: () => void;
};

/**
 * Without onChange the "Change it" button is left out altogether rather than disabled.
 */
export function CustomNodeCard({ node, onChange }: CustomNodeCardProps) {
  const { id, name, version, description, path } = node;
  return (
    <SubjectItem className="flex flex-col overflow-hidden rounded-lg border border-line bg-panel">
      <NodePicture nodeId={id} />
      <div className="flex flex-1 flex-col gap-3 p-4">
        <div>
          <div className="flex items-baseline gap-2">
            <h2 className="min-w-0 break-words font-semibold">
              <SubjectName>{name}</SubjectName>
            </h2>
            <span className="text-ink-faint text-sm">v{version}</span>
          </div>
          {/* Of the same height everywhere, so that the buttons of a row of cards stand in one line. */}
          <p className="mt-1 line-clamp-2 min-h-[2lh] text-ink-soft text-sm">{description}</p>
        </div>
        <div className="flex items-center gap-2">
          <Button size="small" onClick={() => putOnCanvas(id)}>
            Use on canvas
          </Button>
          {onChange && (
            <Button look="quiet" size="small" onClick={onChange}>
              Change it
            </Button>
          )}
        </div>
        <Folded label="Details" name={`Details of ${name}`}>
          <div className="flex flex-col items-start gap-3 text-sm">
            <p>
              Node ID: <Code>{id}</Code>
            </p>
            <p className="break-all text-ink-faint">Path: {path}</p>
            <p className="text-ink-soft">
              This custom node will be automatically registered and available in the Flows canvas.
            </p>
            <Button look="danger" size="small" onClick={() => askToDelete(node)}>
              <Trash2 /> Delete Node
            </Button>
          </div>
        </Folded>
      </div>
    </SubjectItem>
  );
}

async function askToDelete({ id, name }: CustomNodeDefinition): Promise<void> {
  // The message has to match what the request below asks for: the chat sessions go too because of
  // deleteBuilderChats in its query.
  const isDeleted = await confirm({
    title: `Are you sure you want to delete the custom node "${name}"?`,
    message:
      'This will:\n• Delete the node files\n• Delete associated builder chat sessions\n• Leave its nodes in your graphs with nothing to show\n\nThis action cannot be undone.',
    confirmLabel: 'Delete Node',
    isDestructive: true,
    // Given as a function, so that building the question sends nothing. The id is encoded because
    // a slash or question mark in it would otherwise change the path or the query.
    work: () =>
      sendJson('DELETE', `/api/custom-nodes/${encodeURIComponent(id)}?deleteBuilderChats=true`).catch(
        failWith('Failed to delete node'),
      ),
  });
  // Both groups of answers are out of date after a deletion, the nodes and the builder sessions.
  // When the user declines, nothing has changed and nothing is loaded again.
  if (isDeleted) await reloadAnswers('/api/custom-nodes/', '/api/custom-node-builders/');
}
