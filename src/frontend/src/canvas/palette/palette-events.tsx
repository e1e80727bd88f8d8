import { useEffect } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { useNavigation } from '#lib/window/navigation.js';
import { useWindowEvent } from '#lib/window/window-events.js';
import type { CustomNodeList } from '#shared/graph/custom-nodes.js';
import { useController } from '../controller/canvas-context.js';
import { createNodeCreators } from './node-creators.js';

/** Listens to what adds nodes of the user's own making from outside the canvas. */
export function PaletteEvents() {
  const { canvas, store } = useController();

  const { data } = useAnswer<CustomNodeList>('/api/custom-nodes/list');
  useEffect(() => store.setState({ customNodes: data?.nodes ?? [] }), [store, data]);

  useWindowEvent('kestrelbay:add-custom-node', (detail) => {
    if (detail?.nodeId) createNodeCreators(canvas).addCustomNode(detail.nodeId);
  });

  const awaitedId = useNavigation(({ initialCustomNodeId }) => initialCustomNodeId);
  useEffect(() => {
    if (!awaitedId || !data) return;
    useNavigation.setState({ initialCustomNodeId: null });
    // Before the view is there, nobody knows what the user sees.
    void canvas.settle().then(() => createNodeCreators(canvas).addCustomNode(awaitedId));
  }, [awaitedId, data, canvas]);

  return null;
}
