/*
 * Lets the user fetch a model by typing its address. The typed text is kept here, while the
 * download belongs to the `download` object passed in, so one that was started elsewhere locks
 * this field and button too. Submitting hands the trimmed address to `download.start`, and what
 * comes of it returns through `download.progress`.
 */
import { type FormEvent, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';
import { DownloadState } from './download-state.js';
import { OptionRow } from './option-row.js';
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
  // A download that is already shown in another list disables the form but neither opens this row
  // nor draws a second progress bar.
  const isHere = isDownloading && showsProgress;

  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Text of spaces alone trims to an empty string and starts nothing.
    if (modelUri) void download.start({ modelUri });
  };

  return (
    <OptionRow
      title="Custom Download"
      description="Any model that you have found on HuggingFace, by its address"
      isBusy={isHere}
    >
      <form onSubmit={submit} className="flex items-start gap-2">
        <TextField
          label="Model URI"
          isLabelHidden
          placeholder="hf:user/model-name-GGUF:Q4_K_M"
          hint="In the form hf:organisation/repository:quantisation"
          value={typed}
          disabled={isDownloading}
          onChange={(event) => setTyped(event.target.value)}
          className="flex-1"
        />
        <Button type="submit" disabled={!modelUri || isDownloading} className="h-9!">
          Download
        </Button>
      </form>
      {isHere && (
        <div className="mt-3">
          {download.progress?.uri !== modelUri && (
            <p className="mb-1.5 break-all text-ink-faint text-xs">{download.progress?.uri}</p>
          )}
          <DownloadState download={download} />
        </div>
      )}
    </OptionRow>
  );
}
