import { Handshake } from 'lucide-react';
import type { WorkingProfileAnswer } from '../../../../shared/agent-records.js';
import { Badge } from '../../lib/ui/badge.js';
import { Captioned } from '../../lib/ui/captioned.js';
import { EmptyState, ErrorState, LoadingState } from '../../lib/ui/states.js';
import { useAnswer } from '../../lib/use-answer.js';
import { Observations } from './observations.js';
import { type ProfileEntry, readProfile } from './read-profile.js';

/** How the user likes to work, as agents have come to know it. */
export function CollaborationTab({ profileId }: { profileId: string }) {
  const { data, error, reload } = useAnswer<WorkingProfileAnswer>(
    `/api/collaboration-profile?profileId=${encodeURIComponent(profileId)}`,
    { failure: 'The profile could not be loaded' },
  );
  if (error) return <ErrorState message={error} onRetry={reload} />;
  if (!data) return <LoadingState label="Loading..." />;
  if (!data.profile) return <EmptyState title="No collaboration profile found." />;

  const { workingStyle, trustCalibration, interactionPatterns, sharedVocabulary, observations } = readProfile(
    data.profile,
  );
  const isEmpty = [workingStyle, trustCalibration, interactionPatterns, sharedVocabulary, observations].every(
    ({ length }) => length === 0,
  );

  return (
    <div className="flex flex-col gap-6">
      {isEmpty && (
        <EmptyState
          icon={<Handshake />}
          title="Collaboration profile is empty."
          hint="Agents populate it using MCP tools as they work with you."
        />
      )}
      <CardGrid title="Working Style" entries={workingStyle} />
      <CardGrid title="Trust Calibration" entries={trustCalibration} />
      {interactionPatterns.length > 0 && (
        <Captioned title="Interaction Patterns">
          <ul className="flex flex-col gap-1">
            {interactionPatterns.map(({ label, text }) => (
              <li key={label} className="break-words">
                <span className="font-medium">{label}:</span> <span className="text-ink-soft">{text}</span>
              </li>
            ))}
          </ul>
        </Captioned>
      )}
      {sharedVocabulary.length > 0 && (
        <Captioned title="Shared Vocabulary">
          <ul className="flex flex-wrap gap-2">
            {[...new Set(sharedVocabulary)].map((term) => (
              <li key={term}>
                <Badge>{term}</Badge>
              </li>
            ))}
          </ul>
        </Captioned>
      )}
      <Observations observations={observations} />
    </div>
  );
}

function CardGrid({ title, entries }: { title: string; entries: ProfileEntry[] }) {
  if (entries.length === 0) return null;
  return (
    <Captioned title={title}>
      <dl className="grid grid-cols-2 gap-3">
        {entries.map(({ label, text }) => (
          <div key={label} className="min-w-0 rounded-lg border border-line bg-panel px-4 py-3">
            <dt className="text-ink-faint text-xs">{label}</dt>
            <dd className="mt-0.5 whitespace-pre-wrap break-words">{text}</dd>
          </div>
        ))}
      </dl>
    </Captioned>
  );
}
