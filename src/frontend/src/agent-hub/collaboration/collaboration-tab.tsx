/*
 * Fetches the working profile of one `profileId`, has `readProfile` turn it into entries of label,
 * text and item, and lists them by part, with the observations below. A profile that is missing,
 * and one that holds nothing, each get their own empty state. The tab keeps no state itself. Every
 * entry hands its `item` on to a `ForgetButton`, which sends it to the server and then reloads the
 * answers under the path this tab reads from, so the list follows the server.
 */
import { Handshake } from 'lucide-react';
import type { ReactNode } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Badge } from '#lib/ui/badge.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import type { WorkingProfileAnswer } from '#shared/agents/agent-records.js';
import { ForgetButton } from './forget-button.js';
import { Observations } from './observations.js';
import { type ProfileEntry, type ProfilePart, profilePathOf, readProfile } from './read-profile.js';

/**
 * The sections in the order they are shown. Each `part` is both a key of what `readProfile`
 * returns and the name sent to the server when an entry is forgotten, so it must match the record.
 * Observations have a component of their own and are left out here.
 */
const PARTS: { part: ProfilePart; title: string; hint: string }[] = [
  { part: 'workingStyle', title: 'Working Style', hint: 'How you like to work' },
  { part: 'trustCalibration', title: 'Trust Calibration', hint: 'What you leave to them' },
  { part: 'interactionPatterns', title: 'Interaction Patterns', hint: 'How you talk' },
  { part: 'sharedVocabulary', title: 'Shared Vocabulary', hint: 'Words that you share' },
];

/** How the user likes to work, as agents have come to know it. */
export function CollaborationTab({ profileId }: { profileId: string }) {
  // `ForgetButton` looks up the known answer under this same path to keep what an undo needs, so
  // both must build it with `profilePathOf`.
  const { data, error, reload } = useAnswer<WorkingProfileAnswer>(profilePathOf(profileId), {
    failure: 'The profile could not be loaded',
  });
  // An error takes the place of the page only while there is no data.
  if (!data)
    return error ? <ErrorState message={error} onRetry={reload} /> : <LoadingState label="Loading..." />;

  if (!data.profile) return <EmptyState title="No collaboration profile found." />;

  const known = readProfile(data.profile);
  // A part without entries loses its heading and hint as well.
  const parts = PARTS.filter(({ part }) => known[part].length > 0);
  // Observations are not among `parts`, so they are counted apart: a profile with three
  // observations and no other entries still goes on to the page below.
  if (parts.length === 0 && known.observations.length === 0) {
    return (
      <EmptyState
        icon={<Handshake />}
        title="Collaboration profile is empty."
        hint="What other AI programs learn of working with you will stand here, and you can take out what is wrong. Agents populate it using MCP tools as they work with you."
      />
    );
  }
  return (
    <div className="flex flex-col gap-8">
      <div className="grid grid-cols-1 gap-x-10 gap-y-8 @3xl:grid-cols-2">
        {parts.map(({ part, title, hint }) => (
          <Part key={part} title={title} hint={hint}>
            {known[part].map((entry) => (
              <Entry key={entry.label + entry.text} entry={entry} part={part} profileId={profileId} />
            ))}
          </Part>
        ))}
      </div>
      <Observations observations={known.observations} profileId={profileId} />
    </div>
  );
}

/**
 * The children go straight into the `ul`, so each must render an `li`, as `Entry` does.
 */
function Part({ title, hint, children }: { title: string; hint: string; children: ReactNode }) {
  return (
    <section aria-label={title}>
      <h2 className="font-semibold text-base">{title}</h2>
      <p className="mb-2 text-ink-faint text-sm">{hint}</p>
      <ul className="flex flex-col gap-2">{children}</ul>
    </section>
  );
}

/**
 * For a stored `prefersShortAnswers: true` the label is "Prefers Short Answers", the text "true"
 * and the item the raw key `prefersShortAnswers`. Shared vocabulary has an empty label, so there
 * the button is named after the text instead.
 */
function Entry({
  entry: { label, text, item },
  part,
  profileId,
}: {
  entry: ProfileEntry;
  part: ProfilePart;
  profileId: string;
}) {
  // `ForgetButton` is transparent until the row named `group/row` is hovered or the button gets
  // keyboard focus; without that class here, hovering would not reveal it.
  return (
    <li className="group/row flex items-start gap-2">
      <p className="min-w-0 flex-1 break-words">
        {label && <span className="block text-ink-faint text-xs">{label}</span>}
        {part === 'sharedVocabulary' ? <Badge>{text}</Badge> : text}
      </p>
      <ForgetButton what={label || text} part={part} item={item} profileId={profileId} />
    </li>
  );
}
