import type { CanvasNode } from '#shared/graph/graph-records.js';
import { listOf, textOf } from '#shared/values/unknown-values.js';
import { _rtAbortMap } from '../actions/abort-map.js';
import type { CanvasOps } from './canvas-ops.js';

// An answer is played once more after a lost connection, and in a window that was reloaded. What the user had deleted of it by
// then stays away: the question knows.

type Part = Pick<CanvasNode, 'id' | 'type' | 'data'>;

/** What tools bring. It gets a new id each time, unlike all that a model says or calls. */
export const PICTURE_TYPES: ReadonlySet<string | undefined> = new Set(['imageContext', 'svgDisplay']);

export function noteDeletedParts(canvas: CanvasOps, deleted: CanvasNode[]): void {
  // Who clears away the half of an answer that has failed still gets the whole, should it come.
  const arriving = deleted.filter((part) => _rtAbortMap.has(turnOf(part)));
  if (arriving.length === 0) return;
  for (const { id, data } of canvas.getNodes()) {
    const parts = arriving.filter((part) => listOf(data.openTurns).includes(turnOf(part)));
    if (parts.length === 0) continue;
    canvas.updateNodeData(id, { deletedParts: [...listOf(data.deletedParts), ...parts.map(nameOf)] });
  }
}

/** For what is removed because it comes once more: it was there, so the user has it back, or never deleted it. */
export function expectParts(canvas: CanvasOps, parts: CanvasNode[]): void {
  const names = new Set<unknown>(parts.map(nameOf));
  for (const { id, data } of canvas.getNodes()) {
    const deletedParts = listOf(data.deletedParts);
    const left = deletedParts.filter((name) => !names.has(name));
    if (left.length < deletedParts.length) canvas.updateNodeData(id, { deletedParts: left });
  }
}

/** Keeps a part for Ctrl+Z alone if the user has deleted it before. Returns whether it does. */
export function keepAway(canvas: CanvasOps, question: CanvasNode, part: Part): boolean {
  if (!listOf(canvas.getNode(question.id)?.data.deletedParts).includes(nameOf(part))) return false;
  const { position } = question;
  canvas.keepDeleted([{ ...part, position, ...canvas.getEvenDeleted(part.id), data: part.data }]);
  return true;
}

/** The node of a roundtable is the whole turn. */
function turnOf({ id, data }: Part): string {
  return textOf(data.turnId) || id;
}

function nameOf({ id, type, data }: Part): string {
  // Outside of projects, a drawing has no file.
  return (PICTURE_TYPES.has(type) && (textOf(data.filePath) || textOf(data.svg))) || id;
}
