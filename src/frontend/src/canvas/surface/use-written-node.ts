import { useEffect, useState } from 'react';
import { nodeIdAround } from './node-id-around.js';

/** The node in whose text box the keyboard is. */
export function useWrittenNode(element: HTMLElement): string | undefined {
  const [nodeId, setNodeId] = useState(() => findNodeAround(document.activeElement));
  useEffect(() => {
    const note = ({ type, target, relatedTarget }: FocusEvent) =>
      setNodeId(findNodeAround(type === 'focusin' ? target : relatedTarget));
    element.addEventListener('focusin', note);
    element.addEventListener('focusout', note);
    return () => {
      element.removeEventListener('focusin', note);
      element.removeEventListener('focusout', note);
    };
  }, [element]);
  return nodeId;
}

function findNodeAround(field: EventTarget | null): string | undefined {
  return field instanceof HTMLTextAreaElement ? nodeIdAround(field) : undefined;
}
