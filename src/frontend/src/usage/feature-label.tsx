import { Badge } from '#lib/ui/badge.js';
import { usageFeatureClass, usageFeatureLabel } from './usage-features.js';

/** What made a call, and whether it ran by itself. */
export function FeatureLabel({ feature, isByHand }: { feature: string | null; isByHand?: boolean }) {
  if (!feature) return <em className="text-ink-faint">unlabeled</em>;
  return (
    <span title={feature} className="inline-flex items-center gap-2">
      {usageFeatureLabel(feature)}
      {!isByHand && usageFeatureClass(feature) === 'background' && <Badge>auto</Badge>}
    </span>
  );
}
