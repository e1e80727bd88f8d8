import { useReactFlow, useViewport } from '@xyflow/react';
import { ArrowDown } from 'lucide-react';
import { useMemo } from 'react';
import { Button } from '#lib/ui/button.js';
import { useCanvasState, useController } from '../controller/canvas-context.js';
import { MOVE } from './centre-on.js';
import { findEndOfTalk, findEndsOfTalk, showsEndOfTalk } from './start-viewport.js';
import { useRoom } from './use-room.js';
import { useWrittenNode } from './use-written-node.js';

/** The way back to where the conversation goes on, for as long as that is out of sight. */
export function BackToTalk({ element }: { element: HTMLElement }) {
  const { store } = useController();
  const { setViewport } = useReactFlow();
  const viewport = useViewport();
  const room = useRoom(element);
  const nodes = useCanvasState((state) => state.nodes);
  const edges = useCanvasState((state) => state.edges);
  // The view changes with every frame in which the user moves it.
  const ends = useMemo(() => findEndsOfTalk({ nodes, edges }), [nodes, edges]);
  const writtenId = useWrittenNode(element);
  const written = useMemo(() => nodes.find(({ id }) => id === writtenId), [nodes, writtenId]);
  if (showsEndOfTalk(ends, viewport, room.current, written)) return null;

  function goBack(): void {
    const view = findEndOfTalk(store.getState(), element);
    if (view) void setViewport(view, MOVE);
  }

  return (
    <Button
      size="small"
      className="folds-away pointer-events-auto! -translate-x-1/2 absolute bottom-17 left-1/2 z-5 animate-appear shadow-float"
      onClick={goBack}
    >
      <ArrowDown />
      Last message
    </Button>
  );
}
