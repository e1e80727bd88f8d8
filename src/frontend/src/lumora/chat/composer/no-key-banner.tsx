import { Notice } from '../../../lib/ui/notice.js';
import { raise } from '../../../lib/window-events.js';

export function NoKeyBanner() {
  return (
    <div className="p-2 pb-0">
      <Notice tone="warning">
        <strong className="text-ink">Lumora is asleep until you add an API key.</strong> This chat works with
        any one provider — Anthropic, OpenAI, Google, or xAI. Add a key under{' '}
        <button
          type="button"
          className="font-bold text-ink underline decoration-line-strong underline-offset-4 hover:decoration-ink"
          onClick={() => raise('kestrelbay:open-api-providers')}
        >
          Settings → API Providers
        </button>
        , then come back and say hello. (You can reopen this chat anytime with the Lumora button in the top
        bar or Ctrl+H.)
      </Notice>
    </div>
  );
}
