import { Badge } from '../lib/ui/badge.js';
import { usageFeatureClass, usageFeatureLabel } from './usage-features.js';

/** What made a call, and whether it ran by itself. */
export function FeatureLabel({ feature, isPlain }: { feature: string | null; isPlain?: boolean }) {
  if (!feature) return <em className="text-ink-faint">unlabeled</em>;
  return (
    <span className="inline-flex items-center gap-2">
      {isPlain ? feature : usageFeatureLabel(feature)}
      {usageFeatureClass(feature) === 'background' && <Badge>auto</Badge>}
    </span>
  );
}
