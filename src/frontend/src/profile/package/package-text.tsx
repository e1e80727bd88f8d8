import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { classNames } from '#lib/ui/class-names.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { ReadOn } from '../read-on.js';
import { hasRedaction, type PackageOptions } from './package-options.js';
import type { usePackage } from './use-package.js';

/** What stands in the place of what was taken out. */
const REDACTED = '[redacted]';
const MARKS = '[&_mark]:bg-line [&_mark]:text-ink-soft';

type PackageTextProps = { text: string; format: PackageOptions['format'] };

export function PackageText({ text, format }: PackageTextProps) {
  return (
    // Beside the options it shows as much as they leave room for.
    <ReadOn length={text.length} beginning="max-h-80 @3xl:max-h-none @3xl:min-h-64 @3xl:grow @3xl:basis-0">
      {format === 'json' ? (
        <pre className="whitespace-pre-wrap break-words font-mono text-ink-soft text-xs">{text}</pre>
      ) : (
        <div className={classNames('max-w-[80ch] text-base leading-7', MARKS)}>
          <MarkdownLite text={text} highlightTerm={REDACTED} />
        </div>
      )}
    </ReadOn>
  );
}

/** Before there is anything to read: a model has to write it, it is on its way, or it has failed. */
export function Unwritten({
  pack,
  options,
}: {
  pack: ReturnType<typeof usePackage>;
  options: PackageOptions;
}) {
  const { error, isAtHand, retry, outdated } = pack;
  if (error) {
    return <ErrorState title="This text could not be made" message={error} onRetry={retry} />;
  }
  if (isAtHand) return <LoadingState />;
  const work = hasRedaction(options) ? 'takes that out' : 'sums your profile up in a few sentences';
  return (
    <>
      <div
        role="status"
        className="mb-4 flex min-h-14 items-center gap-4 rounded-md border border-line-strong px-4 py-3"
      >
        <span className="size-4 shrink-0 animate-spin rounded-full border-2 border-line-strong border-t-sun" />
        <p className="min-w-0 flex-1 text-ink-soft">
          A model {work} before anything leaves. It needs a few seconds…
        </p>
      </div>
      {outdated && (
        <div inert className="select-none opacity-25">
          <PackageText text={outdated} format={options.format} />
        </div>
      )}
    </>
  );
}
