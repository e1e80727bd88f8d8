/*
 * Opens the computer's file dialog through a hidden input, since the visible button is one of the
 * canvas's own. The chosen file goes to attachFile, run as a turn of the canvas.
 */
import { useRef } from 'react';
import { useCanvas } from '../../controller/canvas-context.js';
import { NodeButton } from '../kit/node-button.js';
import { attachFile } from './attach-file.js';

/**
 * Only a preselection in the dialog; the user can still choose other types, and attachFile takes
 * them.
 */
const ACCEPTED = '.txt,.md,.json,.js,.ts,.py,.html,.css,.xml,.csv,.log';

/** Fills a node that has no file yet. */
export function FilePicker({ nodeId }: { nodeId: string }) {
  const canvas = useCanvas();
  const input = useRef<HTMLInputElement>(null);
  return (
    <>
      <NodeButton look="filled" onClick={() => input.current?.click()}>
        Click to select file
      </NodeButton>
      <input
        ref={input}
        type="file"
        hidden
        accept={ACCEPTED}
        onChange={({ currentTarget }) => {
          // Without a chosen file there is nothing to attach, and the node stays as it is.
          const [file] = currentTarget.files ?? [];
          if (file) void canvas.runTurn(() => attachFile(canvas, nodeId, file));
          // Else the same file could not be chosen again.
          currentTarget.value = '';
        }}
      />
    </>
  );
}
