import { type ReactNode, useLayoutEffect, useState } from 'react';
import { ChatActionsProvider } from '../actions/chat-actions.js';
import { useAssistantEvents } from '../arrivals/assistant-events/use-assistant-events.js';
import { CanvasProvider } from './canvas-context.js';
import { openGraph } from './open-graphs.js';

type GraphScopeProps = { graphId: string; projectId: string; children: ReactNode };

/** Opens a graph for all that is within. Another graph needs a scope of its own: give the graph's id as its key. */
export function GraphScope({ graphId, projectId, children }: GraphScopeProps) {
  const [{ controller, openings }, setOpened] = useState(() => ({
    controller: openGraph({ graphId, projectId }),
    openings: 1,
  }));
  // Before anything else can happen: the graph may be about to close, as it does when nobody looks at it.
  useLayoutEffect(() => {
    const open = openGraph({ graphId, projectId });
    if (open === controller) return controller.hold();
    // While the next screen loads, this one is only hidden. For whoever comes back to it, the closed graph would save
    // nothing any more.
    setOpened({ controller: open, openings: openings + 1 });
  }, [controller, openings, graphId, projectId]);
  return (
    <CanvasProvider key={openings} value={controller}>
      <ChatActionsProvider value={controller.actions}>
        <AssistantEvents />
        {children}
      </ChatActionsProvider>
    </CanvasProvider>
  );
}

/** She works in the open graph however it is shown. */
function AssistantEvents() {
  useAssistantEvents();
  return null;
}
