import { createWorkSlices } from '#base/processes/work-slices.js';
import type { GraphNote } from '#store/graphs/graph-notes.js';
import { isOutside } from '#store/privacy/audience.js';
import { countHeld, type QueryWord } from '#store/words/query-words.js';
import { runStoreJob } from '#store/workers/store-workers.js';
import { createKnownFiles } from '../../system/file-surveys/known-files.js';
import { listGraphFiles, readInGroups } from './project-graph-files.js';
import type { ProjectIndexOperations } from './project-index-utils.js';

export type CanvasNote = GraphNote & { graphId: string; projectId: string; projectName: string };

type NotesOptions = {
  projectIndexUtils: Pick<ProjectIndexOperations, 'loadProjectsIndex'>;
  memoryPath: string;
};

/** All searches share what was read of the canvases. */
const readKnown = createKnownFiles((paths) =>
  readInGroups(paths, (group) => runStoreJob('readGraphNotes', group)),
);

/**
 * Finds what the user has noted and decided on the canvases of their projects by most of the words, the best first. Programs
 * outside search the canvases themselves, where they are told only what they may hear.
 */
export async function findCanvasNotes(
  { projectIndexUtils, memoryPath }: NotesOptions,
  words: readonly QueryWord[],
  maxCount: number,
): Promise<CanvasNote[]> {
  if (words.length === 0 || isOutside()) return [];
  const { projects } = await projectIndexUtils.loadProjectsIndex();
  const files = await listGraphFiles(
    memoryPath,
    projects.filter(({ archived }) => !archived),
  );
  const notes = await readKnown(files.map(({ path }) => path));
  const found: { note: CanvasNote; held: number }[] = [];
  const slices = createWorkSlices();
  for (const [number, { graphId, project }] of files.entries()) {
    for (const note of notes[number] ?? []) {
      if (slices.isOver()) await slices.next();
      const held = countHeld(`${note.question ?? ''}\n${note.text}`, words);
      if (held <= words.length / 2) continue;
      found.push({ note: { ...note, graphId, projectId: project.id, projectName: project.name }, held });
    }
  }
  return found
    .sort((a, b) => b.held - a.held)
    .slice(0, maxCount)
    .map(({ note }) => note);
}
