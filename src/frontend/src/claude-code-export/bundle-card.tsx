import { sendJson } from '#lib/server/api.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import { countOf } from '#lib/words/count-of.js';
import type { ExportBundle, ExportBundleRequest } from '#shared/exports/claude-code-export.js';
import { ActionStatusLine } from './action-status-line.js';
import { ExportFacts } from './export-facts.js';
import { useActionStatus } from './use-action-status.js';
import type { PreviewState } from './use-export-preview.js';

/** What the text is made from, and the way to take it along. */
export function BundleCard({ state }: { state: PreviewState }) {
  const { meta, text, isLoading, isRefreshing, isChanged } = state;
  const { status, tell, run } = useActionStatus();
  return (
    <Card label="Bundle">
      <div className="flex flex-col gap-4">
        {meta && <ExportFacts meta={meta} />}
        {isLoading && <p className="text-ink-faint text-sm">Loading…</p>}
        <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
          <Button
            look="primary"
            // Until the filters are applied, the text holds what they are to leave out.
            disabled={!text.trim() || isRefreshing || isChanged || status.kind === 'loading'}
            onClick={() => void run('Choosing folder…', () => saveBundle(state, tell))}
          >
            Save bundle to…
          </Button>
          <div className="min-w-60 flex-1 text-ink-soft text-sm">
            {isChanged ? (
              <p>Apply the privacy filters first, or reset them.</p>
            ) : status.kind === 'idle' ? (
              <p>
                A folder with the text below, and a README that tells you, or Claude Code itself, where each
                file belongs.
              </p>
            ) : (
              <ActionStatusLine status={status} />
            )}
          </div>
        </div>
      </div>
    </Card>
  );
}

/** Gives what to tell the user, or null when they have chosen no folder. */
async function saveBundle(
  { text, markdown, noteSaved }: PreviewState,
  tell: ReturnType<typeof useActionStatus>['tell'],
): Promise<string | null> {
  const bridge = getDesktopBridge();
  if (!bridge?.selectDirectory) throw new Error('Folder picker is only available in the desktop app.');
  const targetPath = await bridge.selectDirectory('Choose where to save the bundle');
  if (!targetPath) return null;
  tell('loading', 'Writing bundle…');
  const answer = await sendJson<ExportBundle>('POST', '/api/export/claude-code/bundle', {
    content: text,
    targetPath,
    since: markdown,
  } satisfies ExportBundleRequest);
  if (!answer?.ok) throw new Error('Bundle write failed');
  await noteSaved(text);
  const saved = `Bundle saved to ${answer.bundlePath} (${countOf(answer.files.length, 'file')}).`;
  return answer.hasKeptLines ? `${saved} Lines that you had written into the file there were kept.` : saved;
}
