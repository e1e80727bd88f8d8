/*
 * Shows a notice above imported content that arrived without some of its data, and offers a prompt
 * that asks a chat to fetch it again. The parent decides when the banner appears and removes it
 * through onDismiss; the banner itself holds no state.
 */
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { copyText } from '#lib/window/copy-text.js';
import { showToast } from '#lib/window/toast.js';
import type { ImportPlaceholderInfo } from '../../transcripts/import-note.js';

const HELPER_PROMPT =
  'Please re-run memory-search for relevant queries and include neighbor counts; then continue the analysis.';

type ImportBannerProps = ImportPlaceholderInfo & { onDismiss: () => void };

/** Tells what an imported graph came without, and how to get it back. */
export function ImportBanner({ toolOmittedCount, userContextOmitted, onDismiss }: ImportBannerProps) {
  async function copyPrompt(): Promise<void> {
    // copyText reports through its result whether the copy worked, and either outcome gets a
    // toast.
    if (await copyText(HELPER_PROMPT)) showToast('Copied helper prompt to clipboard.', 2000, 'success');
    else showToast('Unable to copy to clipboard.', 2500, 'error');
  }

  // Each sentence appears only if it applies: a count of 3 with userContextOmitted false gives "3
  // tool result(s) were omitted." and nothing on User Context. The comparison with 0 matters, as
  // React would print a bare 0.
  return (
    <div className="pointer-events-auto shrink-0 border-line border-b bg-panel p-1">
      <Notice
        tone="info"
        action={
          <div className="flex gap-2">
            <Button size="small" onClick={() => void copyPrompt()}>
              Copy helper prompt
            </Button>
            <Button size="small" look="quiet" onClick={onDismiss}>
              Dismiss
            </Button>
          </div>
        }
      >
        <strong className="text-ink">Lightweight import detected.</strong>{' '}
        {toolOmittedCount > 0 && `${toolOmittedCount} tool result(s) were omitted. `}
        {userContextOmitted && 'User Context working memory was omitted. '}
        Re-run memory-search in your chats to regenerate full results.
      </Notice>
    </div>
  );
}
