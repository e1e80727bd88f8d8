import type { MemoryEntry } from '#store/records/memory-entry.js';
import type { QueryWord } from '#store/words/query-words.js';
import { type CanvasNote, findCanvasNotes } from '../../../utils/canvas/projects/canvas-notes.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';

type CanvasContext = Pick<MemoryRoutesContext, 'projectIndexUtils' | 'resolvedPaths'>;

/** Finds what the user has noted and decided on their canvases, in the form of memories. */
export async function findOnCanvases(
  { projectIndexUtils, resolvedPaths: { memoryPath } }: CanvasContext,
  words: readonly QueryWord[],
  maxCount: number,
): Promise<MemoryEntry[]> {
  if (!projectIndexUtils) return [];
  const notes = await findCanvasNotes({ projectIndexUtils, memoryPath }, words, maxCount);
  return notes.map(toResult);
}

function toResult({ graphId, nodeId, projectId, question, text }: CanvasNote) {
  return {
    id: `canvas_${graphId}_${nodeId}`,
    type: question === undefined ? 'canvas_note' : 'canvas_decision',
    content: question ? `${question}\n\n${text}` : text,
    tags: ['source:kestrelbay', `project:${projectId}`],
    data: { title: question, nodeId },
  };
}
