import { useForm } from '#lib/forms/use-form.js';
import { sendJson } from '#lib/server/api.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { FormDialog } from '#lib/ui/form-dialog.js';
import { showToast } from '#lib/window/toast.js';
import { countOf } from '#lib/words/count-of.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import type { TemplateSaved, TemplateSource } from '#shared/projects/templates.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { isOpenMessage } from '../../files/join-file.js';
import { readTextBox } from '../../graph/kept-drafts.js';
import { shownSize } from '../../layout/node-size.js';

export function SaveTemplateDialog({ onClose }: { onClose: () => void }) {
  const { graphId, projectId, getNodes, getEdges } = useCanvas();
  const form = useForm({ name: 'template', stored: { name: '', description: '' } });
  const { name, description } = form.values;
  const templateName = name.trim();

  async function saveTemplate(): Promise<void> {
    if (getNodes().length === 0) throw new Error('No nodes on canvas to save');
    const { nodeCount } = await sendJson<TemplateSaved>('POST', '/api/templates/save', {
      name: templateName,
      description: description.trim(),
      projectId,
      graphNodes: getNodes().map((node) => describeNode(graphId, node)),
      graphEdges: getEdges().map(({ source, target, data }) => ({ source, target, data })),
    } satisfies TemplateSource);
    showToast(`Template "${templateName}" saved (${countOf(nodeCount, 'node')})`, 3000);
  }

  return (
    <FormDialog
      form={form}
      width="small"
      title="Save as Template"
      description="Everybody who uses this computer sees its name, description and kinds of nodes. What you have typed or attached stays in your profile."
      saveLabel="Save Template"
      savingLabel="Saving..."
      canSave={templateName !== ''}
      failure={{ otherwise: 'Save failed' }}
      onSave={saveTemplate}
      onClose={onClose}
    >
      <TextField
        label="Template Name"
        placeholder="e.g. Code Review Pipeline"
        autoFocus
        value={name}
        onChange={({ target }) => form.change({ name: target.value })}
      />
      <TextArea
        label="Description (optional)"
        placeholder="What this template is for..."
        rows={2}
        value={description}
        onChange={({ target }) => form.change({ description: target.value })}
      />
    </FormDialog>
  );
}

function describeNode(graphId: string, node: CanvasNode): TemplateSource['graphNodes'][number] {
  const { id, type, position, data, width = node.style?.width, height = node.style?.height } = node;
  return {
    ...{ id, type, position },
    data: isOpenMessage(node) ? { ...data, inputText: readTextBox(graphId, node) } : data,
    // Of what was said the copy has an empty message, which moves what stands below it as it is drawn.
    size: shownSize(node),
    style: { width, height },
  };
}
