import { useState } from 'react';
import { useEditor } from '#lib/forms/begun-forms.js';
import { useCanvas } from '../../controller/canvas-context.js';

/** The name under which what is written in a part of a node stays, also while the node is out of sight. */
export function useNodeFormName(nodeId: string, part: string): string {
  return `node/${useCanvas().graphId}/${nodeId}/${part}`;
}

/** A form that the user opens within a node, and that is open again where something in it was not saved. */
export function useNodeEditor(nodeId: string, part: string) {
  const name = useNodeFormName(nodeId, part);
  const [isAsked, setIsAsked] = useState(false);
  const editor = useEditor({ name, isAsked, onClose: () => setIsAsked(false) });
  return { ...editor, name, open: () => setIsAsked(true) };
}
