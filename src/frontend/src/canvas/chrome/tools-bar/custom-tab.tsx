import { useState } from 'react';
import { raise } from '#lib/window/window-events.js';
import type { CustomNodeDefinition } from '#shared/graph/custom-nodes.js';
import { useCanvasState } from '../../controller/canvas-context.js';
import { NODE_KIND_THEME } from '../../graph/node-themes.js';
import { OutputNodeDialog } from './output-node-dialog.js';
import { PaletteButton } from './palette-button.js';
import { PaletteNote } from './palette-note.js';

/** The nodes of the user's own making. Those that show results come by themselves, and are rarely added by hand. */
export function CustomTab() {
  const definitions = useCanvasState(({ customNodes }) => customNodes);
  const [pending, setPending] = useState<CustomNodeDefinition | null>(null);
  const outputs = definitions.filter(({ type }) => type === 'output');
  const inputs = definitions.filter((definition) => !outputs.includes(definition));
  const add = ({ id }: CustomNodeDefinition) => raise('kestrelbay:add-custom-node', { nodeId: id });

  if (definitions.length === 0) {
    return (
      <PaletteNote>No Custom nodes detected — access the Node Builder to create Custom Nodes</PaletteNote>
    );
  }
  return (
    <>
      {inputs.map((definition) => (
        <PaletteButton
          key={definition.id}
          tooltip={definition.description || definition.name}
          hue={NODE_KIND_THEME.tool.accent}
          onClick={() => add(definition)}
        >
          + {definition.name}
        </PaletteButton>
      ))}
      {outputs.map((definition) => (
        <PaletteButton
          key={definition.id}
          tooltip={definition.description || definition.name}
          hue={NODE_KIND_THEME.file.accent}
          onClick={() => setPending(definition)}
        >
          + {definition.name} (output)
        </PaletteButton>
      ))}
      {inputs.length === 0 && (
        <PaletteNote>Output nodes appear automatically when tools are called</PaletteNote>
      )}
      {pending && (
        <OutputNodeDialog
          name={pending.name}
          onClose={() => setPending(null)}
          onAdd={() => {
            setPending(null);
            add(pending);
          }}
        />
      )}
    </>
  );
}
