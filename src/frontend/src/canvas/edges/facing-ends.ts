import { Position } from '@xyflow/react';
import type { Box } from '../surface/near-view.js';

/** Where a line begins and ends, as the widget's paths take it. */
type LineEnds = {
  sourceX: number;
  sourceY: number;
  sourcePosition: Position;
  targetX: number;
  targetY: number;
  targetPosition: Position;
};

const SIDES = {
  right: [Position.Right, Position.Left],
  below: [Position.Bottom, Position.Top],
  left: [Position.Left, Position.Right],
  above: [Position.Top, Position.Bottom],
} as const;

/** Joins two nodes by the sides that face each other, so that no line runs behind them. */
export function findFacingEnds(source: Box, target: Box): LineEnds {
  const gaps = {
    below: target.top - source.bottom,
    right: target.left - source.right,
    left: source.left - target.right,
    above: source.top - target.bottom,
  };
  const directions = Object.keys(gaps) as (keyof typeof gaps)[];
  // Of nodes that overlap, the first way is as good as any.
  const direction = directions.find((side) => gaps[side] >= 0) ?? 'right';
  const [sourcePosition, targetPosition] = SIDES[direction];
  const [sourceX, sourceY] = middleOf(source, sourcePosition);
  const [targetX, targetY] = middleOf(target, targetPosition);
  return { sourceX, sourceY, sourcePosition, targetX, targetY, targetPosition };
}

function middleOf({ left, top, right, bottom }: Box, side: Position): [x: number, y: number] {
  if (side === Position.Left) return [left, (top + bottom) / 2];
  if (side === Position.Right) return [right, (top + bottom) / 2];
  return [(left + right) / 2, side === Position.Top ? top : bottom];
}
