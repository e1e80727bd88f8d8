import { ExternalLink } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Code } from '#lib/ui/code.js';
import { openExternalLink } from '#lib/window/open-external-link.js';

type ExportSourceHintProps = {
  title: string;
  description: string;
  /** The page on which the user asks the service for their data. */
  externalLink: string;
  /** The file to choose from what the service sends, and where it lies in it. */
  fileHint: string;
  pathHint: string;
  buttonLabel?: string;
};

/** Where a service hands out the user's data, and what of it can be imported. */
export function ExportSourceHint({
  title,
  description,
  externalLink,
  fileHint,
  pathHint,
  buttonLabel = 'Open export page',
}: ExportSourceHintProps) {
  return (
    <Card
      title={title}
      description={description}
      actions={
        <Button look="quiet" size="small" title={externalLink} onClick={() => openExternalLink(externalLink)}>
          {buttonLabel}
          <ExternalLink aria-hidden />
        </Button>
      }
    >
      <p className="text-ink-faint text-sm">
        File: <Code>{fileHint}</Code> | Path: <Code>{pathHint}</Code>
      </p>
    </Card>
  );
}
