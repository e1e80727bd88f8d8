import { Checkbox } from '#lib/ui/checkbox.js';
import { useProfileSources } from './profile-sources.js';
import { useSourceCounts } from './use-source-counts.js';

/** What a model reads to write the profile. */
export function AnalysisSources() {
  const counts = useSourceCounts();
  const { sources, changeSources } = useProfileSources();
  return (
    <fieldset className="flex flex-col gap-2.5">
      <legend className="mb-2 font-medium text-ink-soft text-sm">Include in analysis:</legend>
      <Checkbox
        label={<Counted label="Conversation memories" count={counts.memories} />}
        hint="Always included. Sampled across all imported sources."
        isChecked
        disabled
        onChange={() => {}}
      />
      <Checkbox
        label={<Counted label="Approved keystones" count={counts.keystones} />}
        hint="Curated claims you've explicitly preserved. Grounds identity/values/preferences."
        isChecked={sources.includeKeystones}
        onChange={(includeKeystones) => changeSources({ includeKeystones })}
      />
      <Checkbox
        label={<Counted label="Timeline events" count={counts.events} />}
        hint="Anchors temporal claims (recent focus, shipped projects)."
        isChecked={sources.includeTimeline}
        onChange={(includeTimeline) => changeSources({ includeTimeline })}
      />
    </fieldset>
  );
}

function Counted({ label, count }: { label: string; count: number | undefined }) {
  return (
    <>
      {label} <span className="text-ink-faint tabular-nums">{count?.toLocaleString() ?? '—'}</span>
    </>
  );
}
