import { type FormEvent, useState } from 'react';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { Code } from '../lib/ui/code.js';
import { TextField } from '../lib/ui/field.js';
import { DownloadState } from './download-state.js';
import type { useDownload } from './use-download.js';

type CustomDownloadProps = {
  download: ReturnType<typeof useDownload>;
  /** The running download is shown nowhere else. */
  showsProgress: boolean;
};

export function CustomDownload({ download, showsProgress }: CustomDownloadProps) {
  const [typed, setTyped] = useState('');
  const modelUri = typed.trim();
  const isDownloading = download.progress !== null;

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (modelUri) void download.start({ modelUri });
  };

  return (
    <Card
      title="Custom Download"
      description={
        <>
          A model URI in the form <Code>hf:organisation/repository:quantisation</Code>
        </>
      }
    >
      <form onSubmit={submit} className="flex items-start gap-2">
        <TextField
          label="Model URI"
          isLabelHidden
          placeholder="hf:user/model-name-GGUF:Q4_K_M"
          value={typed}
          disabled={isDownloading}
          onChange={(event) => setTyped(event.target.value)}
          className="flex-1"
        />
        <Button type="submit" disabled={!modelUri || isDownloading} className="h-9!">
          Download
        </Button>
      </form>
      {download.progress && showsProgress && (
        <div className="mt-3">
          {download.progress.uri !== modelUri && (
            <p className="mb-1.5 break-all text-ink-faint text-xs">{download.progress.uri}</p>
          )}
          <DownloadState download={download} />
        </div>
      )}
    </Card>
  );
}
