import { LoadTemplateDialog } from './load-template-dialog.js';
import { SaveTemplateDialog } from './save-template-dialog.js';

export type TemplateMode = 'save' | 'load';

/** Mounted for one opening, so that it always starts empty. */
export function TemplateDialog({ mode, onClose }: { mode: TemplateMode; onClose: () => void }) {
  return mode === 'save' ? (
    <SaveTemplateDialog onClose={onClose} />
  ) : (
    <LoadTemplateDialog onClose={onClose} />
  );
}
