import { useEffect, useState } from 'react';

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
  if (!(field instanceof HTMLTextAreaElement)) return undefined;
  return field.closest<HTMLElement>('.react-flow__node')?.dataset.id;
}
