/*
 * Draws the unfolded part of the profile: one toggle for each section, then a line on how and when
 * the profile was made. It holds no state; a toggle reports the section's key to the caller, which
 * changes the data.
 */
import { formatDay } from '#lib/words/format-times.js';
import type { ContextProfileData } from './context-profile-data.js';
import { ProfileSectionToggle } from './profile-section-toggle.js';
import type { ProfileSection } from './profile-sections.js';
import { toWords } from './profile-texts.js';

type ProfileDetailsProps = {
  data: ContextProfileData;
  sections: ProfileSection[];
  onToggleSection: (key: string) => void;
};

export function ProfileDetails({ data, sections, onToggleSection }: ProfileDetailsProps) {
  // Nodes may lack any of these fields, and the defaults make a missing one mean closed sections,
  // no freshness marks and no closing line.
  const { expandedSections = {}, sectionFreshness = {}, contextMetadata = {} } = data;
  const { hasProfile, generationMethod, generatedAt } = contextMetadata;
  return (
    <div className="mt-2 border-line border-t pt-1">
      {sections.map(({ key, title, icon, freshnessOf, count, content }) => (
        <ProfileSectionToggle
          key={key}
          {...{ title, icon, count }}
          freshness={freshnessOf ? sectionFreshness[freshnessOf] : undefined}
          isOpen={expandedSections[key] ?? false}
          onToggle={() => onToggleSection(key)}
        >
          {content}
        </ProfileSectionToggle>
      ))}
      {hasProfile && (generationMethod || generatedAt) && (
        <p className="mt-2 flex justify-between gap-2 text-ink-faint text-xs">
          <span>{toWords(generationMethod)}</span>
          {generatedAt && <span>Generated {formatDay(generatedAt)}</span>}
        </p>
      )}
    </div>
  );
}
