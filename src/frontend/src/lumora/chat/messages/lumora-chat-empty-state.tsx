import { LumoraSunIcon } from '#lib/sun/lumora-sun-icon.js';
import { viewLabel } from '../../../app/views.js';
import { canCaptureView } from '../conversation/draft.js';
import { EarlierChats } from './earlier-chats.js';

export function LumoraChatEmptyState({ currentView }: { currentView: string }) {
  return (
    <div className="m-auto flex w-full max-w-96 flex-col gap-6 py-4">
      <div className="flex flex-col items-center gap-2 px-3 text-center">
        <LumoraSunIcon size={72} />
        <p className="font-medium text-lg">Hi. It's Lumora.</p>
        <p className="text-ink-soft text-sm">
          I can see you're on <span className="font-medium text-sun">{viewLabel(currentView)}</span>. Ask me
          anything — about what's on the screen, what's in your memory, or how Kestrelbay works.
          {canCaptureView() && ' Attach a screenshot if you want me to look.'}
        </p>
      </div>
      <EarlierChats />
    </div>
  );
}
