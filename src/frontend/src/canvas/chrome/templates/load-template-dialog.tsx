import { getJson, sendJson } from '#lib/server/api.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Dialog } from '#lib/ui/dialog.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { STORAGE_KEYS, store } from '#lib/window/storage.js';
import { showToast } from '#lib/window/toast.js';
import { raise } from '#lib/window/window-events.js';
import type { TemplateAnswer, TemplateList } from '#shared/projects/templates.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { insertTemplate } from './insert-template.js';
import { TemplateRow } from './template-row.js';

const pathOf = (templateId: string) => `/api/templates/${encodeURIComponent(templateId)}`;

export function LoadTemplateDialog({ onClose }: { onClose: () => void }) {
  const canvas = useCanvas();
  const { data, error, isLoading, reload } = useAnswer<TemplateList>('/api/templates/list');
  const { attempt, isRunning } = useAttempts<'load' | `delete ${string}`>();

  async function loadTemplate(templateId: string): Promise<void> {
    const { template } = await getJson<TemplateAnswer>(pathOf(templateId));
    await canvas.runTurn(() => insertTemplate(canvas, template));
    store(STORAGE_KEYS.templateLoaded, 'true');
  }

  async function load(templateId: string): Promise<void> {
    if (await attempt('Failed to load template', () => loadTemplate(templateId), 'load')) onClose();
  }

  async function deleteTemplate(templateId: string): Promise<void> {
    await sendJson('DELETE', pathOf(templateId)).finally(reload);
    showToast('Template deleted', 2000);
  }

  const templates = data?.templates ?? [];
  return (
    <Dialog isOpen width="small" title="Load Template" onClose={onClose}>
      {templates.length > 0 ? (
        <ul className="-mx-2 max-h-[50vh] overflow-y-auto pb-4">
          {templates.map((template) => (
            <TemplateRow
              key={template.templateId}
              template={template}
              disabled={isRunning('load')}
              onLoad={() => void load(template.templateId)}
              onDelete={() =>
                raise('kestrelbay:confirm', {
                  message: 'Delete this template?',
                  onConfirm: () =>
                    attempt(
                      'The template was not deleted',
                      () => deleteTemplate(template.templateId),
                      `delete ${template.templateId}`,
                    ),
                })
              }
            />
          ))}
        </ul>
      ) : isLoading ? (
        <LoadingState label="Loading templates..." />
      ) : error ? (
        <ErrorState title="The templates could not be loaded" message={error} onRetry={() => void reload()} />
      ) : (
        <EmptyState title="No saved templates yet" />
      )}
    </Dialog>
  );
}
