import { useEffect, useRef, useState } from 'react';
import { PointerMenu } from '#lib/ui/pointer-menu.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { nodeIdAround } from '../../surface/node-id-around.js';
import { listNodeMenuEntries } from './node-menu-entries.js';

type MenuRequest = { nodeId: string; x: number; y: number };

const LEAVE_DELAY_MS = 100;

/** The menu of a node: opens with the right mouse button, or with the menu key while the node has the focus. */
export function ContextMenu() {
  const canvas = useCanvas();
  const [request, setRequest] = useState<MenuRequest | null>(null);
  const leaving = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isInside = useRef(false);
  const close = () => {
    clearTimeout(leaving.current);
    isInside.current = false;
    setRequest(null);
  };

  useEffect(() => {
    function open(event: MouseEvent): void {
      const element = event.target instanceof Element ? event.target : null;
      const nodeId = nodeIdAround(element);
      // Where the user writes, the browser's own menu corrects spelling and pastes.
      if (!nodeId || element?.closest('input, textarea, [contenteditable]')) return;
      event.preventDefault();
      setRequest({ nodeId, x: event.clientX, y: event.clientY });
    }
    window.addEventListener('contextmenu', open);
    return () => window.removeEventListener('contextmenu', open);
  }, []);

  const node = request && canvas.getNode(request.nodeId);
  if (!request || !node) return null;
  return (
    // Events of the menu and its submenu reach this element, though they are drawn elsewhere.
    <div
      // Only a pointer that moved inside can leave: the menu slides in, perhaps over a resting one and off it again.
      onPointerMove={() => {
        clearTimeout(leaving.current);
        isInside.current = true;
      }}
      onPointerLeave={() => {
        if (isInside.current) leaving.current = setTimeout(close, LEAVE_DELAY_MS);
        isInside.current = false;
      }}
    >
      <PointerMenu
        key={request.nodeId}
        {...request}
        entries={listNodeMenuEntries(canvas, node)}
        onClose={close}
      />
    </div>
  );
}
