/*
 * Shows the context package as it would be exported, with its options beside it, and sends it to
 * the clipboard or to a file. Options live here and are kept by packageChoices at each change;
 * usePackage turns them and the profile into the text on show. Both export buttons take the same
 * way: pack.take brings the package, isFitToLeave asks where a scrub has failed, then the text is
 * sent and remembered as exported.
 */
import { Check, Copy, Download } from 'lucide-react';
import { useState } from 'react';
import { downloadFile } from '#lib/files/download-file.js';
import { Button } from '#lib/ui/button.js';
import { confirm } from '#lib/window/confirm.js';
import { openView } from '#lib/window/navigation.js';
import { readSummary } from '#shared/profile/profile-portrait.js';
import { localDay } from '#shared/values/local-day.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { copyWithNotice } from '../copy-with-notice.js';
import { describeScrub, hasScrubFailed } from './describe-scrub.js';
import type { ContextPackage } from './load-package.js';
import { packageChoices } from './package-choices.js';
import { PackageFields } from './package-fields.js';
import { EXPORT_FORMATS, hasRedaction, type PackageOptions } from './package-options.js';
import { PackageText, Unwritten } from './package-text.js';
import { ScrubReport } from './scrub-report.js';
import { usePackage } from './use-package.js';

/** The text that other AI programs get, as it will leave, without what the user wants to keep to themselves. */
export function ContextPackageExport({ profile }: { profile: JsonRecord }) {
  // The function itself is passed, not its result, so the kept choices are read at the first
  // render and not at each one.
  const [options, setOptions] = useState(packageChoices.read);
  // Holds the exported text instead of a flag. As soon as another text is on show, the comparison
  // with it fails and the label goes back to "Preview:".
  const [exported, setExported] = useState<string | null>(null);
  const pack = usePackage(options, profile);
  const change = (changes: Partial<PackageOptions>) => {
    // Comes first: it clears an earlier failure and aborts the request still running for the old
    // options, which would otherwise go on for a text nobody reads.
    pack.startAnew();
    // The merge is shallow, so a change to redact has to bring all its flags: { redact: {
    // financial: true } } alone would drop the other three.
    const changed = { ...options, ...changes };
    setOptions(changed);
    packageChoices.keep(changed);
  };
  const { isBusy, shown } = pack;

  const exportTo = (send: (content: string) => unknown) =>
    pack.take(async (loaded) => {
      // Saying no ends the attempt quietly: nothing is sent and the preview is not marked as
      // exported.
      if (!(await isFitToLeave(loaded))) return;
      await send(loaded.content);
      // Runs after send has settled, so a send that rejects leaves the label as it was.
      setExported(loaded.content);
    });
  const download = (content: string) => {
    // The assertion holds as long as options.format is an id from EXPORT_FORMATS, which its type
    // and the reading of the kept choices both see to. With 'markdown' the file ends in .md and
    // has the type text/markdown.
    const { extension, mediaType } = EXPORT_FORMATS.find(({ id }) => id === options.format)!;
    const day = localDay(Date.now());
    const file = new Blob([content], { type: mediaType });
    downloadFile(file, `kestrelbay-context-package-${day}.${extension}`, 'Context package exported.');
  };
  const copy = (content: string) =>
    copyWithNotice(content, {
      success: 'Copied to clipboard.',
      failure: 'Copy failed: the clipboard cannot be written',
    });

  return (
    <div className="grid gap-x-8 gap-y-6 @3xl:grid-cols-[minmax(0,1fr)_19rem]">
      <section aria-label="What the other AI reads" className="flex min-w-0 flex-col gap-4">
        <div className="flex flex-wrap items-center gap-2">
          <Button look="primary" disabled={isBusy} onClick={() => void exportTo(copy)}>
            <Copy /> Copy to Clipboard
          </Button>
          <Button isBusy={isBusy} onClick={() => void exportTo(download)}>
            {isBusy ? (
              'Preparing…'
            ) : (
              <>
                <Download /> Download Package
              </>
            )}
          </Button>
          {hasRedaction(options) && !isBusy && !shown && (
            <span className="text-ink-faint text-sm">Privacy scrub will add a few seconds.</span>
          )}
        </div>
        {shown?.scrubStatus?.attempted && <ScrubReport status={shown.scrubStatus} />}
        {shown && !readSummary(profile) && (
          <p className="flex flex-wrap items-center gap-x-4 gap-y-2 rounded-md border border-line-strong px-4 py-3 text-ink-soft">
            <span className="mr-auto">Your profile says little so far.</span>
            <Button size="small" onClick={() => openView('contextProfile')}>
              Fill it in
            </Button>
          </p>
        )}
        <div className="flex grow flex-col border-line border-t pt-4">
          {shown && (
            <p className="mb-3 flex items-center gap-1.5 text-ink-faint text-sm">
              {shown.content === exported ? (
                <>
                  <Check aria-hidden className="size-4 text-good" /> Last export preview:
                </>
              ) : (
                'Preview:'
              )}
            </p>
          )}
          {shown ? (
            <PackageText text={shown.content} format={options.format} />
          ) : (
            <Unwritten pack={pack} options={options} />
          )}
        </div>
      </section>
      <PackageFields options={options} onChange={change} />
    </div>
  );
}

/** What was to be taken out is still in a package whose scrub has failed. */
async function isFitToLeave({ scrubStatus }: ContextPackage): Promise<boolean> {
  // A package without a scrub status goes through unasked, and so does one whose scrub ran and
  // found nothing. The question is kept for the reasons that hasScrubFailed knows.
  if (!scrubStatus || !hasScrubFailed(scrubStatus)) return true;
  return confirm({
    title: 'Export without the privacy scrub?',
    message: `${describeScrub(scrubStatus).text}\n\nNothing was taken out: the package still holds the details that you wanted redacted.`,
    confirmLabel: 'Export Anyway',
    isDestructive: true,
  });
}
