import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Code } from '#lib/ui/code.js';
import type { UsageFilesAnswer } from '#shared/models/usage.js';
import { formatByteSize } from '#shared/texts/format-byte-size.js';

type LogFooterProps = UsageFilesAnswer & {
  /** Tells whether the logs are gone. */
  onClear: () => Promise<boolean>;
};

export function LogFooter({ files, logsDir, onClear }: LogFooterProps) {
  const [isAsking, setIsAsking] = useState(false);
  const totalBytes = files.reduce((sum, { sizeBytes }) => sum + sizeBytes, 0);

  const clear = async () => {
    if (await onClear()) setIsAsking(false);
  };

  return (
    <Card
      title="About this log"
      actions={
        isAsking ? (
          <div className="flex items-center gap-2">
            <span className="text-ink-soft text-sm">Delete all log files?</span>
            <Button look="danger" onClick={clear}>
              Yes, clear
            </Button>
            <Button onClick={() => setIsAsking(false)}>Cancel</Button>
          </div>
        ) : (
          <Button look="danger" onClick={() => setIsAsking(true)}>
            Clear all logs
          </Button>
        )
      }
    >
      <div className="flex flex-col gap-1 text-ink-faint text-sm">
        <p>
          {files.length} monthly log {files.length === 1 ? 'file' : 'files'} · {formatByteSize(totalBytes)}
        </p>
        {logsDir && <p className="break-words font-mono text-xs">{logsDir}</p>}
        <p>
          Each month's calls land in <Code>YYYY-MM.jsonl</Code>. Files self-cap by time — no pruning.
        </p>
      </div>
    </Card>
  );
}
