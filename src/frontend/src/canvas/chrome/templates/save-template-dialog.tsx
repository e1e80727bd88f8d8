import { type FormEvent, useState } from 'react';
import type { TemplateSaved, TemplateSource } from '../../../../../shared/templates.js';
import { errorMessage } from '../../../../../shared/unknown-values.js';
import { ApiError, sendJson } from '../../../lib/api.js';
import { showToast } from '../../../lib/toast.js';
import { Button } from '../../../lib/ui/button.js';
import { Dialog } from '../../../lib/ui/dialog.js';
import { TextArea, TextField } from '../../../lib/ui/field.js';
import { useCanvas } from '../../controller/canvas-context.js';

export function SaveTemplateDialog({ onClose }: { onClose: () => void }) {
  const { getNodes, getEdges } = useCanvas();
  const [name, setName] = useState('');
  const [description, setDescription] = useState('');
  const [isSaving, setIsSaving] = useState(false);
  const templateName = name.trim();

  async function saveTemplate(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (!templateName || isSaving) return;
    const nodes = getNodes();
    if (nodes.length === 0) {
      showToast('No nodes on canvas to save', 3000);
      return;
    }
    setIsSaving(true);
    try {
      const { nodeCount } = await sendJson<TemplateSaved>('POST', '/api/templates/save', {
        name: templateName,
        description: description.trim(),
        graphNodes: nodes.map(({ id, type, position, data }) => ({ id, type, position, data })),
        graphEdges: getEdges().map(({ source, target, data }) => ({ source, target, data })),
      } satisfies TemplateSource);
      showToast(`Template "${templateName}" saved (${nodeCount} nodes)`, 3000);
      onClose();
    } catch (error) {
      const outcome = error instanceof ApiError ? 'Error' : 'Save failed';
      showToast(`${outcome}: ${errorMessage(error)}`, 4000);
      setIsSaving(false);
    }
  }

  return (
    <Dialog
      isOpen
      width="small"
      title="Save as Template"
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button look="primary" type="submit" form="save-template" disabled={!templateName || isSaving}>
            {isSaving ? 'Saving...' : 'Save Template'}
          </Button>
        </>
      }
    >
      <form id="save-template" onSubmit={(event) => void saveTemplate(event)} className="flex flex-col gap-4">
        <TextField
          label="Template Name"
          placeholder="e.g. Code Review Pipeline"
          autoFocus
          value={name}
          onChange={({ target }) => setName(target.value)}
        />
        <TextArea
          label="Description (optional)"
          placeholder="What this template is for..."
          rows={2}
          value={description}
          onChange={({ target }) => setDescription(target.value)}
        />
      </form>
    </Dialog>
  );
}
