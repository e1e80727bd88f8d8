import type { MemoryEntry } from '#store/records/memory-entry.js';
import { countHeld, type QueryWord } from '#store/words/query-words.js';
import { type CanvasNote, findCanvasNotes } from '../../../utils/canvas/projects/canvas-notes.js';
import { type CanvasNodes, listOwnNodes } from '../../../utils/canvas/projects/own-nodes.js';
import { joinTexts } from '../../../utils/knowledge/own-texts/text-shelf.js';
import type { MemoryRoutesContext } from '../memory-routes-context.js';

type CanvasContext = Pick<MemoryRoutesContext, 'projectIndexUtils' | 'resolvedPaths'>;

/** Finds what the user has noted, decided and named on their canvases, in the form of memories. */
export async function findOnCanvases(
  { projectIndexUtils, resolvedPaths: { memoryPath } }: CanvasContext,
  words: readonly QueryWord[],
  maxCount: number,
): Promise<MemoryEntry[]> {
  if (!projectIndexUtils) return [];
  const canvases = await listOwnNodes({ projectIndexUtils, memoryPath });
  const notes = await findCanvasNotes(canvases, words, maxCount);
  const chats = canvases.flatMap((canvas) => findNamedChats(canvas, words)).slice(0, maxCount);
  return [
    ...notes.map(({ question, text, ...place }) =>
      toResult(question === undefined ? 'canvas_note' : 'canvas_decision', place, question, text),
    ),
    ...chats,
  ];
}

/** What was said in them is found among the memories. */
function findNamedChats({ chats, graphId, project }: CanvasNodes, words: readonly QueryWord[]) {
  return chats
    .filter(({ name }) => countHeld(name, words) > words.length / 2)
    .map(({ nodeId, name, opening }) =>
      toResult('canvas_chat', { nodeId, graphId, projectId: project.id }, name, opening),
    );
}

function toResult(
  type: string,
  { graphId, nodeId, projectId }: Pick<CanvasNote, 'graphId' | 'nodeId' | 'projectId'>,
  title: string | undefined,
  text: string,
): MemoryEntry {
  return {
    id: `canvas_${graphId}_${nodeId}`,
    type,
    content: joinTexts(title, text),
    tags: ['source:kestrelbay', `project:${projectId}`],
    data: { title, nodeId },
  };
}
