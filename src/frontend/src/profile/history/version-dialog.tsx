/*
 * Sets an archived version against the profile of today, field by field, with its whole text
 * below. The content and the failure come from the panel, and while both are missing it shows that
 * it is loading. The rest hangs on content.profile: if that is null, nothing can be compared,
 * Restore is disabled and the raw text stands open instead of folded.
 */
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { Folded } from '#lib/ui/folded.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { formatMoment } from '#lib/words/format-times.js';
import type { ProfileSnapshot } from '#shared/profile/profile.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { compareProfiles } from './compare-profiles.js';
import type { VersionContent } from './use-version-contents.js';

type VersionDialogProps = {
  version: ProfileSnapshot;
  content?: VersionContent;
  failure?: string;
  profile: JsonRecord;
  isReturning: boolean;
  onReturn: () => void;
  onClose: () => void;
};

/** What an earlier version says otherwise than the profile of today, its whole text, and the way back to it. */
export function VersionDialog(props: VersionDialogProps) {
  const { version, content, failure, profile, isReturning, onReturn, onClose } = props;
  // Empty before the content is there, for a damaged text and for equal profiles alike, so the
  // sentence that both say the same asks for content.profile as well.
  const differences = content?.profile ? compareProfiles(content.profile, profile) : [];
  // Made once here because it goes to one of two places, inside the fold or directly into the
  // dialog.
  const text = content && (
    <pre className="whitespace-pre-wrap break-words pb-5 font-mono text-ink-soft text-xs">{content.text}</pre>
  );
  // The labels serve as React keys in the list of differences, so no two fields may share one. The
  // earlier text is shown in full, while today's is cut after four lines.
  return (
    <Dialog
      isOpen
      width="large"
      title={`Your profile until ${formatMoment(version.timestamp)}`}
      description={`Snapshot: ${version.id}`}
      onClose={onClose}
      footer={
        <Button look="primary" isBusy={isReturning} disabled={!content?.profile} onClick={onReturn}>
          Restore
        </Button>
      }
    >
      {failure && <ErrorState message={`View failed: ${failure}`} />}
      {!content && !failure && <LoadingState />}
      {content?.profile && differences.length === 0 && (
        <p className="py-4 text-ink-soft">It says the same as today's.</p>
      )}
      {differences.length > 0 && (
        <div className="grid gap-x-8 sm:grid-cols-[8rem_1fr_1fr]">
          <span aria-hidden />
          <h3 className="font-medium text-ink-faint text-sm">Then</h3>
          <h3 className="font-medium text-ink-faint text-sm">Today</h3>
        </div>
      )}
      <dl className="flex flex-col divide-y divide-line">
        {differences.map(({ label, before, after }) => (
          <div key={label} className="grid gap-x-8 gap-y-1 py-3 sm:grid-cols-[8rem_1fr_1fr]">
            <dt className="text-ink-faint text-sm">{label}</dt>
            <dd>
              <Said text={before} />
            </dd>
            <dd className="line-clamp-4 text-ink-faint">
              <Said text={after} />
            </dd>
          </div>
        ))}
      </dl>
      {content?.profile ? <Folded label="The whole snapshot">{text}</Folded> : text}
    </Dialog>
  );
}

/**
 * A field that is empty on one side still differs from the other, and a word in its place keeps
 * that column from looking blank.
 */
function Said({ text }: { text: string }) {
  if (!text) return <i className="text-ink-faint">Nothing</i>;
  return <MarkdownLite text={text} />;
}
