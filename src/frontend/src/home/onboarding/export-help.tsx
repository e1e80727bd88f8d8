import { ArrowUpRight } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { openExternalLink } from '#lib/window/open-external-link.js';
import type { ChecklistSubtask } from './chat-exports.js';

export function ExportHelp({ exports }: { exports: ChecklistSubtask[] }) {
  return (
    <ul className="mt-3 flex flex-col gap-4 text-sm">
      {exports.map(({ id, title, description, externalLink, fileHint, pathHint }) => (
        <li key={id}>
          <p className="flex items-center justify-between gap-3 font-medium">
            {title}
            <Button
              size="small"
              look="quiet"
              aria-label={`Open the page for the ${title}`}
              onClick={() => openExternalLink(externalLink)}
            >
              Open <ArrowUpRight />
            </Button>
          </p>
          <p className="text-ink-soft">{description}</p>
          <p className="mt-1 break-words text-ink-faint text-xs">
            File: {fileHint} | Path: {pathHint}
          </p>
        </li>
      ))}
    </ul>
  );
}
