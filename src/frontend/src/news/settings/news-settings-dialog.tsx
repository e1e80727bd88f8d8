/*
 * Shows the directive field and the schedule of the daily scan in one dialog. The directive's
 * state is held here and not in its field, because closing the dialog has to go through its form.
 */
import { DirectiveField } from '#lib/digests/directive-field.js';
import { useDirective } from '#lib/digests/use-directive.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { ScheduleSection } from './schedule-section.js';

export function NewsSettingsDialog({ onClose }: { onClose: () => void }) {
  const directive = useDirective('/api/news/directive');
  // The dialog's own closing and the button in the footer both use this: the form gets `onClose`
  // to call, instead of it being called past the form.
  const leave = () => directive.form.leave(onClose);
  return (
    <Dialog
      isOpen
      title="News — directive & settings"
      onClose={leave}
      footer={<Button onClick={leave}>Close</Button>}
    >
      <div className="flex flex-col gap-8">
        <DirectiveField
          directive={directive}
          placeholder="e.g. Prefer long-form technical writing over breaking news. Skip celebrity, sports, and listicles. When AI safety stories surface, prioritize Anthropic + DeepMind research over commentary."
        />
        <ScheduleSection />
      </div>
    </Dialog>
  );
}
