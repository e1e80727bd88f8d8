import type { ProjectEntry } from '#shared/projects/projects.js';
import { loadAllProjects } from '../projects/project-list.js';

/** Deletes for good what the canvases of these projects show of a conversation: an import may be in several of them. */
export async function takeFromCanvases(
  isShowing: (project: ProjectEntry) => boolean,
  nodeIds: readonly string[],
): Promise<void> {
  const places = (await loadAllProjects())
    .filter(isShowing)
    .flatMap(({ id: projectId, primaryGraphId: graphId }) => (graphId ? { projectId, graphId } : []));
  if (places.length === 0) return;
  // All of the canvas comes with it, which these screens can do without.
  const { takeFromCanvas } = await import('./take-from-canvas.js');
  for (const place of places) await takeFromCanvas(place, nodeIds);
}
