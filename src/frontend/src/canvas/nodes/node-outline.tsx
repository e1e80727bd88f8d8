import { NODE_TYPE_PROVIDER } from '#shared/graph/node-families.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { useCanvas } from '../controller/canvas-context.js';
import { PROVIDER_THEME } from '../graph/node-themes.js';
import { shownSize } from '../layout/node-size.js';
import { NodeHandle } from './kit/node-handle.js';
import type { CanvasNodeProps } from './node-component.js';

/** Stands for a node of a large graph that nobody has come near yet: its size, its colour and its title. */
export function NodeOutline({ id, type, data }: CanvasNodeProps) {
  const node = useCanvas().getNode(id);
  const provider = ownValue(NODE_TYPE_PROVIDER, type);
  const theme = provider && PROVIDER_THEME[provider];
  return (
    <div
      className="flex items-center overflow-hidden rounded-lg border-2 border-line-strong bg-raised p-4"
      style={{
        ...(node && shownSize(node)),
        ...(theme && { borderColor: theme.accentMuted, background: theme.accentSubtle }),
      }}
    >
      <NodeHandle type="target" />
      <span className="line-clamp-3 font-semibold text-2xl text-ink-soft">{data.label}</span>
      <NodeHandle type="source" />
    </div>
  );
}
