import type { TimelineMarker } from './markers.js';

/** How far from the axis the levels of a stack lie, in pixels. */
type StackLevels = { gap: number; hitRadius: number };

const FIRST_LEVEL = 44;
const GAP = 40;
const HIT_RADIUS = 16;
const EDGE = 20;

/** Levels move together where the deepest stack would leave the drawing. */
export function stackLevels(markers: readonly TimelineMarker[], room: number): StackLevels {
  const deepest = Math.max(...markers.map(levelOf), 1);
  const gap = Math.max(Math.min(GAP, (room - EDGE - FIRST_LEVEL) / (deepest - 1)), 4);
  return { gap, hitRadius: Math.min(HIT_RADIUS, gap / 2) };
}

/** Keystones stand above the axis, events on it and below. */
export function markerY(marker: TimelineMarker, axisY: number, { gap }: StackLevels): number {
  const level = levelOf(marker);
  if (level === 0) return axisY;
  const offset = FIRST_LEVEL + gap * (level - 1);
  return marker.kind === 'keystone' ? axisY - offset : axisY + offset;
}

function levelOf({ kind, stackIndex }: TimelineMarker): number {
  return kind === 'keystone' ? stackIndex + 1 : stackIndex;
}
