/*
 * Shows the node that a builder session is making: a live preview, its manifest and the start of
 * its component code. The node comes from the server where it is stored, and otherwise from the
 * files found in the turns of the conversation. Each further file in those turns triggers a reload
 * of the stored node, so the panel follows the builder while it works.
 */
import { X } from 'lucide-react';
import { useEffect, useMemo } from 'react';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Code } from '#lib/ui/code.js';
import { EmptyState } from '#lib/ui/states.js';
import { toCustomNodeId } from '#shared/graph/custom-nodes.js';
import { shortenText } from '#shared/texts/cut-text.js';
import type { ShownTurn } from '../ai-builders/builder-kind.js';
import { type CustomNode, readCustomNode } from '../canvas/nodes/custom/read-custom-node.js';
import { useCustomNode } from '../canvas/nodes/custom/use-custom-node.js';
import { NodePreview } from './node-preview.js';
import { putOnCanvas } from './put-on-canvas.js';

const SHOWN_SOURCE_LENGTH = 500;

type SourcePanelProps = { nodeName: string; turns: ShownTurn[]; onClose: () => void };

/** What the builder has written so far, and how it looks. */
export function SourcePanel({ nodeName, turns, onClose }: SourcePanelProps) {
  // The session holds only a name; the server, the canvas and the readers below all go by this id.
  const nodeId = toCustomNodeId(nodeName);
  // A new array at each render, so the effect and the memo below depend on its length instead.
  // With the array itself as a dependency they would run every time.
  const written = turns.filter((turn) => turn.type === 'code' && turn.filename);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each file that is written changes the node
  useEffect(() => {
    // Runs on opening too, not only after a new file. The id is encoded to stay a single part of
    // the path.
    void reloadAnswers(`/api/custom-nodes/${encodeURIComponent(nodeId)}`);
  }, [nodeId, written.length]);

  const stored = useCustomNode(nodeId).node;
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was written never changes
  const told = useMemo(() => readFromTurns(written, nodeId), [written.length, nodeId]);
  // The stored node wins as soon as there is one. A node known only from the turns gets a preview
  // but no "Use on canvas", because that button hands over nothing but an id.
  const node = stored ?? told;
  return (
    <section aria-label="Source & Configuration" className="flex h-full flex-col">
      <header className="flex items-center justify-between gap-2 border-line border-b px-4 py-2">
        <h2 className="font-medium">Source & Configuration</h2>
        <IconButton label="Close" size="small" onClick={onClose}>
          <X />
        </IconButton>
      </header>
      <div className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-4">
        {node ? (
          <>
            <NodePreview node={node} />
            {stored && (
              <Button className="self-start" onClick={() => putOnCanvas(nodeId)}>
                Use on canvas
              </Button>
            )}
            <ManifestCard node={node} />
            {node.component && <SourceCard source={node.component} />}
          </>
        ) : (
          <EmptyState
            title="Source will appear here"
            hint="Once the builder creates node.json and NodeComponent.tsx, their inert source and configuration will appear here."
          />
        )}
      </div>
    </section>
  );
}

function ManifestCard({ node }: { node: CustomNode }) {
  // The keys of the mapping are the tool names. With no tools the whole line is left out, its
  // label included.
  const tools = Object.keys(node.toolMapping);
  return (
    <Card title="Node Manifest">
      <p className="break-words">
        {node.name} <span className="text-ink-faint text-sm">v{node.version}</span>
      </p>
      {node.description && <p className="mt-1 break-words text-ink-soft text-sm">{node.description}</p>}
      {tools.length > 0 && (
        <p className="mt-3 flex flex-wrap items-center gap-1.5 text-ink-soft text-sm">
          Mapped Tools:
          {tools.map((tool) => (
            <Code key={tool}>{tool}</Code>
          ))}
        </p>
      )}
    </Card>
  );
}

function SourceCard({ source }: { source: string }) {
  // The title counts the full source, while the text below is cut: 2000 characters of code are
  // announced as 2000 though only the beginning is shown.
  return (
    <Card title={`Component Code (${source.length} chars)`}>
      <pre className="whitespace-pre-wrap break-words font-mono text-ink-soft text-xs">
        {shortenText(source, SHOWN_SOURCE_LENGTH, '...')}
      </pre>
    </Card>
  );
}

/** Old conversations hold the files themselves. */
function readFromTurns(turns: ShownTurn[], nodeId: string): CustomNode | null {
  // Searches from the end, so that of several versions of a file the latest counts. Turns without
  // code are passed over, and an older version that has some is used instead.
  const readFile = (name: string) =>
    turns.findLast((turn) => turn.type === 'code' && turn.filename === name && turn.code);
  const manifest = readFile('node.json');
  const component = readFile('NodeComponent.tsx');
  // Without a manifest there is no node, even if the component is there. The check of the type
  // also covers undefined and lets the compiler know that code exists on the turn.
  if (manifest?.type !== 'code') return null;
  try {
    // A missing component is no obstacle: it is read as an empty string, and the panel then leaves
    // out the source card.
    return readCustomNode(
      JSON.parse(manifest.code!),
      component?.type === 'code' ? component.code! : '',
      nodeId,
    );
  } catch {
    // Broken JSON, or a manifest that readCustomNode throws on, counts as no node, so the panel
    // shows its hint instead of failing while rendering.
    return null;
  }
}
