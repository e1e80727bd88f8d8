import { Button } from '../../lib/ui/button.js';
import { Dialog } from '../../lib/ui/dialog.js';
import { DirectiveSection } from './directive-section.js';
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
        <DirectiveSection />
        <ScheduleSection />
      </div>
    </Dialog>
  );
}
