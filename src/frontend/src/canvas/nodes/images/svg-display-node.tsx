/*
 * Draws the canvas node of an SVG kept as text in the node's data, with its maker, a caption and
 * the image actions. The text becomes an address for an `img`, and is not put into the page as
 * markup: browsers run no scripts in an SVG shown that way. The same text goes to the actions, so
 * the drawing can be exported from the node itself.
 */
import { Shapes } from 'lucide-react';
import { useMemo } from 'react';
import { svgAddress } from '#lib/images/svg-image.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import { NODE_KIND_THEME } from '../../graph/node-themes.js';
import { NodeHeader } from '../kit/node-header.js';
import { NodeShell } from '../kit/node-shell.js';
import type { CanvasNodeProps } from '../node-component.js';
import { HoverActions } from './hover-actions.js';

type SvgDisplayData = NodeData & {
  svg?: string;
  title?: string;
  caption?: string;
  errorMessage?: string;
  /** Where the drawing was saved, if it was. */
  filePath?: string;
  fileName?: string;
};

/** A drawing that a model has made, on white paper. */
export function SvgDisplayNode({ id, data, selected }: CanvasNodeProps<SvgDisplayData>) {
  const { svg, title, label, caption, status, errorMessage, createdBy, filePath, fileName, projectId } = data;
  // Kept until the text changes, so that moving or selecting the node does not build the address
  // again. Without text it stays empty, which leads to "No SVG yet."
  const address = useMemo(() => (svg ? svgAddress(svg) : ''), [svg]);
  // `isSvg` makes the toolbar offer both SVG and PNG. Path and project may be missing, as a
  // drawing need not have been saved.
  const image = { svg, isSvg: true, filePath, projectId, fileName, title: title || label };
  // An error status comes first: the message then replaces the drawing even if there is text for
  // one. The caption shows in all three cases.
  return (
    <NodeShell {...{ id, data, selected }} look={NODE_KIND_THEME.display} minWidth={240} minHeight={120}>
      <NodeHeader icon={Shapes} title={title || 'SVG'} isBypassed={data.bypassed}>
        {createdBy && <span className="truncate">{createdBy}</span>}
        <HoverActions image={image} />
      </NodeHeader>
      {status === 'error' ? (
        <p className="break-words px-3 py-2.5 text-bad text-sm">
          {errorMessage || 'Could not render this SVG.'}
        </p>
      ) : address ? (
        <div className="nowheel min-h-0 flex-auto overflow-y-auto bg-white group-data-sized/node:flex-1">
          <img src={address} alt={title || 'SVG figure'} draggable={false} className="w-full" />
        </div>
      ) : (
        <p className="px-3 py-2.5 text-ink-faint text-sm">No SVG yet.</p>
      )}
      {caption && (
        <p className="shrink-0 break-words border-line border-t px-3 py-2 text-ink-soft text-xs">{caption}</p>
      )}
    </NodeShell>
  );
}
