/*
 * Draws the buttons below a file: preview, rendering of HTML, editing, saving and earlier
 * versions. The preview state lives in the node's data, the text in the editor that is handed in,
 * and only the two dialogs keep state here. Leaving the editor with changes goes through a
 * question, whose answers are to save, to discard, or to stay.
 */
import { useState } from 'react';
import { EarlierVersionsDialog } from '#lib/documents/earlier-versions-dialog.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { fileNameOf } from '../../history/file-facts.js';
import { NodeButton } from '../kit/node-button.js';
import type { FileData } from './file-data.js';
import { fileVersionsPath } from './file-document.js';
import { isHtmlName, renderHtml } from './render-html.js';
import type { FileEditor } from './use-file-editor.js';

type FileActionsProps = { nodeId: string; data: FileData; editor: FileEditor };

/** What can be done with the file of a node. */
export function FileActions({ nodeId, data, editor }: FileActionsProps) {
  const canvas = useCanvas();
  const [isAsking, setIsAsking] = useState(false);
  const [isLookingBack, setIsLookingBack] = useState(false);
  // Compared with null because an empty file that is open has the text "".
  const isEditing = editor.text !== null;

  function togglePreview(): void {
    // Nothing is loaded here; the node is only marked. Showing clears the former beginning, so an
    // old text cannot pass for the present one. Hiding sets the status back to attached, which
    // also takes a preview's error off the node.
    canvas.updateNodeData(
      nodeId,
      data.isPreviewMode
        ? { isPreviewMode: false, status: 'attached' }
        : { isPreviewMode: true, status: 'loading', contentPreview: undefined },
    );
  }

  // Saves nothing by itself: changed text leads to the dialog, unchanged text closes at once.
  function leaveEditor(): void {
    if (editor.isChanged) setIsAsking(true);
    else editor.close();
  }

  // The dialog goes before the save is awaited, so after a failure the user is back at the text
  // and can try again.
  async function saveAndLeave(): Promise<void> {
    setIsAsking(false);
    // What could not be saved stays in the editor.
    if (await editor.save()) editor.close();
  }

  return (
    <div className="flex shrink-0 flex-wrap gap-1.5">
      <NodeButton aria-pressed={Boolean(data.isPreviewMode)} onClick={togglePreview}>
        {data.isPreviewMode ? 'Hide Preview' : 'Show Preview'}
      </NodeButton>
      {isHtmlName(fileNameOf(data)) && !isEditing && (
        <NodeButton onClick={() => void canvas.runTurn(() => renderHtml(canvas, nodeId, data))}>
          Render
        </NodeButton>
      )}
      <NodeButton onClick={isEditing ? leaveEditor : () => void editor.open()}>
        {isEditing ? 'Save & Exit' : 'Edit Code'}
      </NodeButton>
      {editor.isChanged && (
        <NodeButton look="filled" onClick={() => void editor.save()}>
          Save
        </NodeButton>
      )}
      {editor.document && <NodeButton onClick={() => setIsLookingBack(true)}>Earlier versions</NodeButton>}
      {editor.document && isLookingBack && (
        <EarlierVersionsDialog
          document={editor.document}
          path={fileVersionsPath(editor.document.id())}
          onClose={() => setIsLookingBack(false)}
        />
      )}
      <Dialog
        isOpen={isAsking}
        onClose={() => setIsAsking(false)}
        width="small"
        title="Unsaved changes"
        description="You have unsaved changes. Do you want to save before exiting edit mode?"
        footer={
          <>
            <Button
              look="danger"
              onClick={() => {
                // Closes without saving, so the stored file keeps the text of its last save.
                setIsAsking(false);
                editor.close();
              }}
            >
              Discard
            </Button>
            <Button look="primary" onClick={() => void saveAndLeave()}>
              Save
            </Button>
          </>
        }
      />
    </div>
  );
}
