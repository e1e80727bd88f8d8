import { ownValue } from '../../../shared/records.js';
import { Badge } from '../lib/ui/badge.js';
import { usageFeatureClass } from './usage-formats.js';

const USAGE_FEATURE_LABELS: Record<string, string> = {
  'lumora-chat': 'Lumora chat',
  'claude-chat': 'Claude chat',
  'gpt-chat': 'GPT chat',
  'gemini-chat': 'Gemini chat',
  'grok-chat': 'Grok chat',
  'local-chat': 'Local chat',
  'memo-generation': 'Auto-memo generation',
  'manual-memo': 'Memos',
  'daily-insight': 'Daily Insight',
  distillation: 'Distillation',
  'keystone-mining': 'Keystone mining',
  'image-gen': 'Image generation',
  'profile-finalize': 'Profile finalize',
  embedding: 'Embeddings',
  unlabeled: 'Unlabeled',
};

/** What made a call, and whether it ran by itself. */
export function FeatureLabel({ feature, isPlain }: { feature: string | null; isPlain?: boolean }) {
  if (!feature) return <em className="text-ink-faint">unlabeled</em>;
  return (
    <span className="inline-flex items-center gap-2">
      {isPlain ? feature : (ownValue(USAGE_FEATURE_LABELS, feature) ?? feature)}
      {usageFeatureClass(feature) === 'background' && <Badge>auto</Badge>}
    </span>
  );
}
