import { ExternalLink } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { CopyButton } from '#lib/ui/copy-button.js';
import { openExternalLink } from '#lib/window/open-external-link.js';
import type { PublicScheduledTask } from '#shared/plans/scheduled-tasks.js';
import { taskPath } from './use-scheduled-tasks.js';

/** Where other devices find what the task has written last. */
export function ExposedOutputUrl({ task }: { task: PublicScheduledTask }) {
  const url = `${location.origin}${taskPath(task, '/output/latest')}`;
  return (
    <div className="flex flex-wrap items-center gap-2">
      <span className="text-ink-faint">Output exposed at:</span>
      <span title="Copy URL to clipboard">
        <CopyButton text={url} copiedLabel="Copied!" copiedForMs={1500} />
      </span>
      <Button size="small" title="Open in a new tab" onClick={() => openExternalLink(url)}>
        <ExternalLink /> Open
      </Button>
      <code className="w-full cursor-text select-text break-all rounded-md border border-line bg-ground px-3 py-2 font-mono text-ink-soft text-xs [font-variant-ligatures:none]">
        {url}
      </code>
    </div>
  );
}
