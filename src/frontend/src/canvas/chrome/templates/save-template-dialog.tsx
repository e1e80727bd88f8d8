import { type FormEvent, useState } from 'react';
import type { TemplateSaved, TemplateSource } from '../../../../../shared/templates.js';
import { sendJson } from '../../../lib/api.js';
import { showToast } from '../../../lib/toast.js';
import { Button } from '../../../lib/ui/button.js';
import { Dialog } from '../../../lib/ui/dialog.js';
import { TextArea, TextField } from '../../../lib/ui/field.js';
import { useAttempts } from '../../../lib/use-attempts.js';
import { useCanvas } from '../../controller/canvas-context.js';

export function SaveTemplateDialog({ onClose }: { onClose: () => void }) {
  const { getNodes, getEdges } = useCanvas();
  const [name, setName] = useState('');
  const [description, setDescription] = useState('');
  const { attempt, isRunning } = useAttempts();
  const templateName = name.trim();

  async function saveTemplate(): Promise<void> {
    const { nodeCount } = await sendJson<TemplateSaved>('POST', '/api/templates/save', {
      name: templateName,
      description: description.trim(),
      graphNodes: getNodes().map(({ id, type, position, data }) => ({ id, type, position, data })),
      graphEdges: getEdges().map(({ source, target, data }) => ({ source, target, data })),
    } satisfies TemplateSource);
    showToast(`Template "${templateName}" saved (${nodeCount} nodes)`, 3000);
  }

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    if (!templateName) return;
    if (getNodes().length === 0) showToast('No nodes on canvas to save', 3000);
    else if (await attempt('Save failed', saveTemplate)) onClose();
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
          <Button look="primary" type="submit" form="save-template" disabled={!templateName || isRunning()}>
            {isRunning() ? 'Saving...' : 'Save Template'}
          </Button>
        </>
      }
    >
      <form id="save-template" onSubmit={submit} className="flex flex-col gap-4">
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
