import { classNames } from '#lib/ui/class-names.js';
import type { OverlayReply } from '../conversation/overlay-message.js';
import { type BannerTone, describeRetries } from './describe-retries.js';

const LOOKS: Record<BannerTone, string> = {
  warning: 'border-bad/40 bg-bad/10 text-bad',
  running: 'border-sun/40 bg-sun/10 text-sun',
  resolved: 'border-good/40 bg-good/10 text-good',
};

/** For developers: whether a reply was thrown away for another one, and why. */
export function DebugBanners({ reply }: { reply: OverlayReply }) {
  return describeRetries(reply).map(({ tone, lead, explanation, tooltip }) => (
    <p
      key={lead}
      title={tooltip}
      className={classNames('rounded-md border px-2 py-1.5 text-xs', LOOKS[tone])}
    >
      <strong>{lead}</strong> <span className="text-ink-soft">{explanation}</span>
    </p>
  ));
}
