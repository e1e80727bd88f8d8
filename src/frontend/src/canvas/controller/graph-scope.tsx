import { type ReactNode, useLayoutEffect, useState } from 'react';
import { ChatActionsProvider } from '../actions/chat-actions.js';
import { CanvasProvider } from './canvas-context.js';
import { openGraph } from './open-graphs.js';

type GraphScopeProps = { graphId: string; projectId: string; children: ReactNode };

/** Opens a graph for all that is within. Another graph needs a scope of its own: give the graph's id as its key. */
export function GraphScope({ graphId, projectId, children }: GraphScopeProps) {
  const [controller] = useState(() => openGraph({ graphId, projectId }));
  // Before anything else can happen: the graph may be about to close, as it does when nobody looks at it.
  useLayoutEffect(() => controller.hold(), [controller]);
  return (
    <CanvasProvider value={controller}>
      <ChatActionsProvider value={controller.actions}>{children}</ChatActionsProvider>
    </CanvasProvider>
  );
}
