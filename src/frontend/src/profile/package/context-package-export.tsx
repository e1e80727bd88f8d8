import { Check, Copy, Download } from 'lucide-react';
import { useEffect, useState } from 'react';
import { shortenText } from '../../../../shared/cut-text.js';
import { localDay } from '../../../../shared/local-day.js';
import { confirm } from '../../lib/confirm.js';
import { downloadFile } from '../../lib/download-file.js';
import { Button } from '../../lib/ui/button.js';
import { Notice } from '../../lib/ui/notice.js';
import { createAttempts, type TellFailure } from '../../lib/use-attempts.js';
import { copyWithNotice } from '../copy-with-notice.js';
import { showNotice } from '../show-notice.js';
import { TextBox } from '../text-box.js';
import { describeScrub, hasScrubFailed } from './describe-scrub.js';
import { type ContextPackage, loadPackage } from './load-package.js';
import { PackageFields } from './package-fields.js';
import { DEFAULT_OPTIONS, EXPORT_FORMATS, hasRedaction } from './package-options.js';
import { ScrubReport } from './scrub-report.js';

const PREVIEW_LENGTH = 600;

let tellHere: TellFailure | null = null;
/** A model may take out what is private. Who looks elsewhere meanwhile gets the package all the same. */
const packing = createAttempts(() => tellHere);

/** The profile as a portable text for other AI platforms, without what the user wants to keep to themselves. */
export function ContextPackageExport() {
  const [options, setOptions] = useState(DEFAULT_OPTIONS);
  const [error, setError] = useState<string | null>(null);
  useEffect(() => {
    tellHere = setError;
    return () => {
      tellHere = null;
    };
  }, []);
  const isBusy = packing.useIsRunning()();
  const [last, setLast] = useState<ContextPackage | null>(null);

  const exportTo = (take: (content: string) => unknown) =>
    packing.attempt({ otherwise: 'Export failed' }, async () => {
      setLast((known) => known && { content: known.content });
      const loaded = await loadPackage(options);
      if (!(await isFitToLeave(loaded))) return;
      await take(loaded.content);
      setLast(loaded);
    });
  const download = (content: string) => {
    const { extension, mediaType } = EXPORT_FORMATS.find(({ id }) => id === options.format)!;
    const day = localDay(Date.now());
    downloadFile(new Blob([content], { type: mediaType }), `kestrelbay-context-package-${day}.${extension}`);
    showNotice('Context package exported.');
  };
  const copy = (content: string) =>
    copyWithNotice(content, {
      success: 'Copied to clipboard.',
      failure: 'Copy failed: the clipboard cannot be written',
    });

  return (
    <div className="flex flex-col gap-5">
      <p className="text-ink-soft">
        Bundle your profile into a portable package you can paste into other AI platforms, save to disk, or
        keep as a snapshot. Use the privacy toggles to scrub sensitive details before the bundle leaves this
        machine.
      </p>
      <PackageFields options={options} onChange={(changes) => setOptions({ ...options, ...changes })} />
      <Notice tone="warning">
        <b>Review before sharing.</b> This bundle is a self-distilled summary of how you work and what you
        care about. Details like financial pressure, tight finances, client relationships, or location can be
        misused in social engineering contexts. Use the privacy toggles above, or open the file in a text
        editor and scrub manually before sending it to anyone.
      </Notice>
      <div className="flex items-center gap-2">
        <Button look="primary" isBusy={isBusy} onClick={() => void exportTo(download)}>
          {isBusy ? (
            'Preparing…'
          ) : (
            <>
              <Download /> Download Package
            </>
          )}
        </Button>
        <Button disabled={isBusy} onClick={() => void exportTo(copy)}>
          <Copy /> Copy to Clipboard
        </Button>
        {hasRedaction(options) && !isBusy && (
          <span className="text-ink-faint text-sm">Privacy scrub will add a few seconds.</span>
        )}
      </div>
      {error && <Notice tone="bad">{error}</Notice>}
      {!error && last?.scrubStatus?.attempted && <ScrubReport status={last.scrubStatus} />}
      {!error && last && (
        <div>
          <p className="mb-1.5 flex items-center gap-1.5 text-ink-faint text-sm">
            <Check aria-hidden className="size-4 text-good" /> Last export preview:
          </p>
          <TextBox label="Last export" text={shortenText(last.content, PREVIEW_LENGTH)} isSmall isMono />
        </div>
      )}
    </div>
  );
}

/** What was to be taken out is still in a package whose scrub has failed. */
async function isFitToLeave({ scrubStatus }: ContextPackage): Promise<boolean> {
  if (!scrubStatus || !hasScrubFailed(scrubStatus)) return true;
  return confirm({
    title: 'Export without the privacy scrub?',
    message: `${describeScrub(scrubStatus).text}\n\nNothing was taken out: the package still holds the details that you wanted redacted.`,
    confirmLabel: 'Export Anyway',
    isDestructive: true,
  });
}
