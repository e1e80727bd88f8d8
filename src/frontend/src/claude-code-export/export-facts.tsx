import { RefreshCw } from 'lucide-react';
import type { ExportMeta } from '../../../shared/claude-code-export.js';
import { classNames } from '../lib/class-names.js';
import { Button } from '../lib/ui/button.js';

type ExportFactsProps = { meta: ExportMeta; isRefreshing: boolean; onRefresh: () => void };

export function ExportFacts({ meta, isRefreshing, onRefresh }: ExportFactsProps) {
  const { profileName, profileId, keystoneCount, hasLumoraBrief } = meta;
  const { total, identity, style, dos, donts } = keystoneCount;
  const facts = [
    ['Profile:', profileName || profileId],
    ['Keystones:', `${total} (${identity} identity · ${style} style · ${dos} do · ${donts} don't)`],
    ['Lumora brief:', hasLumoraBrief ? 'included' : 'not yet generated'],
  ];
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2">
      <dl className="flex flex-wrap gap-x-6 gap-y-1 text-sm">
        {facts.map(([name, value]) => (
          <div key={name} className="flex gap-1.5">
            <dt className="text-ink-faint">{name}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      <Button
        size="small"
        title="Re-assemble from current profile state"
        disabled={isRefreshing}
        onClick={onRefresh}
      >
        <RefreshCw className={classNames(isRefreshing && 'animate-spin')} /> Refresh preview
      </Button>
    </div>
  );
}
