/*
 * Searches the notes of the given canvases for the query's words and returns the best matches,
 * each with its graph and project.
 */
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { GraphNote } from '#store/graphs/graph-notes.js';
import { countHeld, type QueryWord } from '#store/words/query-words.js';
import type { CanvasNodes } from './own-nodes.js';

export type CanvasNote = GraphNote & { graphId: string; projectId: string; projectName: string };

/** Finds what the user has noted and decided on canvases by most of the words, the best first. */
export async function findCanvasNotes(
  canvases: readonly CanvasNodes[],
  words: readonly QueryWord[],
  maxCount: number,
): Promise<CanvasNote[]> {
  const found: { note: CanvasNote; held: number }[] = [];
  const slices = createWorkSlices();
  for (const { notes, graphId, project } of canvases) {
    for (const note of notes) {
      // Long searches pause between slices of work, so that other tasks get their turn.
      if (slices.isOver()) await slices.next();
      const held = countHeld(`${note.question ?? ''}\n${note.text}`, words);
      // More than half must be held: of four words, two are too few and three suffice. Without
      // words nothing is found.
      if (held <= words.length / 2) continue;
      found.push({ note: { ...note, graphId, projectId: project.id, projectName: project.name }, held });
    }
  }
  return found
    .sort((a, b) => b.held - a.held)
    .slice(0, maxCount)
    .map(({ note }) => note);
}
