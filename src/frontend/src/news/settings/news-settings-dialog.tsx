import { DirectiveField } from '../../lib/digests/directive-field.js';
import { Button } from '../../lib/ui/button.js';
import { Dialog } from '../../lib/ui/dialog.js';
import { ScheduleSection } from './schedule-section.js';

export function NewsSettingsDialog({ onClose }: { onClose: () => void }) {
  return (
    <Dialog
      isOpen
      title="News — directive & settings"
      onClose={onClose}
      footer={<Button onClick={onClose}>Close</Button>}
    >
      <div className="flex flex-col gap-8">
        <DirectiveField
          path="/api/news/directive"
          placeholder="e.g. Prefer long-form technical writing over breaking news. Skip celebrity, sports, and listicles. When AI safety stories surface, prioritize Anthropic + DeepMind research over commentary."
        />
        <ScheduleSection />
      </div>
    </Dialog>
  );
}
