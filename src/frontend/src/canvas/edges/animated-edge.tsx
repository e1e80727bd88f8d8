import { type Edge, type EdgeProps, getBezierPath, type InternalNode, useInternalNode } from '@xyflow/react';
import { type CSSProperties, useLayoutEffect, useRef, useState } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import type { EdgeData } from '#shared/graph/graph-records.js';
import type { Box } from '../surface/near-view.js';
import { EDGE_REVEAL_TIMING, isEdgeRevealOn, queueEdgeReveal } from './edge-reveal.js';
import { findFacingEnds } from './facing-ends.js';

const NEUTRAL_GREYS = ['#64748b', '#6c757d'];

type Phase = 'queued' | 'drawing' | 'done';

/** Draws every edge of the canvas. */
export function AnimatedEdge({
  data,
  style,
  markerEnd,
  selected = false,
  ...ends
}: EdgeProps<Edge<EdgeData>>) {
  // Decided once: an edge that was there when the graph opened never starts to play later.
  const [isAnimated] = useState(() => isEdgeRevealOn() && !data?.noAnimate && !data?.contextAware);
  const [phase, setPhase] = useState<Phase>(isAnimated ? 'queued' : 'done');
  const [length, setLength] = useState(0);
  const line = useRef<SVGPathElement>(null);
  const isQueued = useRef(false);
  const source = boxOfDrawn(useInternalNode(ends.source));
  const target = boxOfDrawn(useInternalNode(ends.target));
  const [path] = getBezierPath(source && target ? findFacingEnds(source, target) : ends);

  useLayoutEffect(() => {
    if (phase !== 'done') setLength(line.current?.getTotalLength() ?? 0);
  });

  useLayoutEffect(() => {
    if (phase !== 'queued' || length === 0 || isQueued.current) return;
    isQueued.current = true;
    queueEdgeReveal({ start: () => setPhase('drawing'), finish: () => setPhase('done') });
  }, [phase, length]);

  const isForward = data?.autoForward === true;
  const stroke = colourOf(style?.stroke, isForward);
  const reveal = styleOfPhase(phase, length);
  return (
    <>
      <path
        d={path}
        fill="none"
        strokeOpacity={0}
        strokeWidth={20}
        className="react-flow__edge-interaction"
      />
      <path
        d={path}
        fill="none"
        strokeLinecap="round"
        className={classNames(
          'in-focus-visible:stroke-ink! in-focus-visible:opacity-70!',
          selected && 'stroke-ink! opacity-70!',
          isForward && phase === 'done' && 'edge-forward-glow',
        )}
        style={{
          stroke,
          strokeWidth: EDGE_REVEAL_TIMING.glowWidth,
          opacity: EDGE_REVEAL_TIMING.glowOpacity,
          visibility: style?.visibility,
          ...reveal,
        }}
      />
      <path
        ref={line}
        d={path}
        fill="none"
        markerEnd={markerEnd}
        className="react-flow__edge-path"
        style={{
          ...style,
          stroke,
          strokeWidth: Math.max(Number(style?.strokeWidth ?? 0), EDGE_REVEAL_TIMING.minimumWidth),
          ...reveal,
        }}
      />
    </>
  );
}

function boxOfDrawn(node: InternalNode | undefined): Box | undefined {
  const { width, height } = node?.measured ?? {};
  if (!node || !width || !height) return undefined;
  const { x, y } = node.internals.positionAbsolute;
  return { left: x, top: y, right: x + width, bottom: y + height };
}

function colourOf(stroke: string | undefined, isForward: boolean): string {
  if (isForward) return EDGE_REVEAL_TIMING.forwardColour;
  return !stroke || NEUTRAL_GREYS.includes(stroke) ? EDGE_REVEAL_TIMING.drawColour : stroke;
}

/** Until it is drawn, the line is one dash as long as itself, pushed out of sight. */
function styleOfPhase(phase: Phase, length: number): CSSProperties {
  if (phase === 'done') return {};
  if (length === 0) return { visibility: 'hidden' };
  return {
    strokeDasharray: length,
    strokeDashoffset: length,
    ...(phase === 'drawing' && {
      animation: `edgeDrawIn ${EDGE_REVEAL_TIMING.drawMs}ms ease-out forwards`,
    }),
  };
}
