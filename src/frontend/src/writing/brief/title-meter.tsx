/*
 * Shows a title's characters and pixel width, with one badge for each search display. The numbers
 * are measured anew on each render, and an empty title shows nothing.
 */
import { Badge } from '#lib/ui/badge.js';
import { classNames } from '#lib/ui/class-names.js';
import { measureTitle, TITLE_CHAR_LIMIT, TITLE_METER_TARGETS, type TitleStatus } from './measure-title.js';

/**
 * Both maps are indexed by a TitleStatus, so a new status needs an entry in each.
 */
const INKS = { ok: 'text-ink-faint', warn: 'text-sun', over: 'text-bad' };
const TONES = { ok: 'good', warn: 'sun', over: 'bad' } as const;

/** Tells whether search results will cut the title: once it is to be published, and before where they will. */
export function TitleMeter({ text, isFinal }: { text: string; isFinal: boolean }) {
  if (!text) return null;
  const { chars, px, desktopStatus, mobileStatus, overallStatus } = measureTitle(text);
  // A title of 57 characters that fits in width only warns, so it stays without a meter until
  // isFinal is set.
  if (!isFinal && overallStatus !== 'over') return null;
  return (
    <div className="flex items-center gap-2 whitespace-nowrap text-xs">
      <span className={classNames('tabular-nums', INKS[overallStatus])}>
        {chars} chars · {px}px{chars > TITLE_CHAR_LIMIT && ` (>${TITLE_CHAR_LIMIT} char limit)`}
      </span>
      <TargetBadge target="desktop" status={desktopStatus} />
      <TargetBadge target="mobile" status={mobileStatus} />
    </div>
  );
}

/**
 * The limit comes from the target, the colour from the status already measured.
 */
function TargetBadge({ target, status }: { target: keyof typeof TITLE_METER_TARGETS; status: TitleStatus }) {
  const { label, titlePx } = TITLE_METER_TARGETS[target];
  return (
    <span title={`${label} title truncation at ${titlePx}px. Status: ${status}.`}>
      <Badge tone={TONES[status]}>
        {label} ≤{titlePx}px
      </Badge>
    </span>
  );
}
