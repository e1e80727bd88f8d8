import { viewLabel } from '../../../app/views.js';
import { LumoraSunIcon } from '../../../lib/sun/lumora-sun-icon.js';

export function LumoraChatEmptyState({ currentView }: { currentView: string }) {
  return (
    <div className="m-auto flex max-w-72 flex-col items-center gap-2 py-6 text-center">
      <LumoraSunIcon size={72} />
      <p className="font-medium text-lg">Hi. It's Lumora.</p>
      <p className="text-ink-soft text-sm">
        I can see you're on <span className="font-medium text-sun">{viewLabel(currentView)}</span>. Ask me
        anything — about what's on the screen, what's in your memory, or how Kestrelbay works. Attach a
        screenshot if you want me to look.
      </p>
    </div>
  );
}
