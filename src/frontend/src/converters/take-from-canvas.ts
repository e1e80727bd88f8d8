/*
 * Takes out of one graph whatever listTalk picks for the given node ids, and leaves the canvas as
 * it is when that is nothing.
 */
import { changeGraph } from '../canvas/controller/open-graphs.js';
import { takeOut } from '../canvas/controller/user-changes.js';
import { listTalk } from '../chat/list-talk.js';

export async function takeFromCanvas(
  place: { projectId: string; graphId: string },
  nodeIds: readonly string[],
): Promise<void> {
  await changeGraph(place, (canvas) => {
    const gone = listTalk({ nodes: canvas.getNodes(), edges: canvas.getEdges() }, nodeIds);
    if (gone.length > 0) takeOut(canvas, gone);
  });
}
