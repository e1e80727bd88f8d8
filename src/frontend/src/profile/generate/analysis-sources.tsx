import { Badge } from '../../lib/ui/badge.js';
import { ExportOptionRow } from '../export-option-row.js';
import { useSourceCounts } from './use-source-counts.js';

/** What a model may read besides the memories. */
export type ProfileSources = { includeKeystones: boolean; includeTimeline: boolean };

type AnalysisSourcesProps = { sources: ProfileSources; onChange: (sources: ProfileSources) => void };

/** What a model reads to write the profile. */
export function AnalysisSources({ sources, onChange }: AnalysisSourcesProps) {
  const counts = useSourceCounts();
  return (
    <fieldset className="flex flex-col gap-2">
      <legend className="mb-1.5 font-medium text-ink-soft text-sm">Include in analysis:</legend>
      <ExportOptionRow
        label={<Counted label="Conversation memories" count={counts.memories} />}
        help="Always included. Sampled across all imported sources."
        isChecked
        isFixed
      />
      <ExportOptionRow
        label={<Counted label="Approved keystones" count={counts.keystones} />}
        help="Curated claims you've explicitly preserved. Grounds identity/values/preferences."
        isChecked={sources.includeKeystones}
        onChange={(includeKeystones) => onChange({ ...sources, includeKeystones })}
      />
      <ExportOptionRow
        label={<Counted label="Timeline events" count={counts.events} />}
        help="Anchors temporal claims (recent focus, shipped projects)."
        isChecked={sources.includeTimeline}
        onChange={(includeTimeline) => onChange({ ...sources, includeTimeline })}
      />
    </fieldset>
  );
}

function Counted({ label, count }: { label: string; count: number | undefined }) {
  return (
    <span className="flex items-center gap-2">
      {label} <Badge>{count?.toLocaleString() ?? '—'}</Badge>
    </span>
  );
}
