/*
 * Shows a profile as sections that open and close, leaving out those with nothing in them.
 * `listSections` picks the values out of the profile in a fixed order, and `RecordValue` draws
 * each one. The parent keeps which sections are open and gets a new map on each toggle. A hint
 * stands above the list when the dynamic context is old.
 */
import {
  Activity,
  BrainCircuit,
  Gem,
  GraduationCap,
  List,
  type LucideIcon,
  MessageCircle,
  ScrollText,
  SlidersHorizontal,
  Wrench,
} from 'lucide-react';
import { readSummary } from '#shared/profile/profile-portrait.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { ProfileSectionToggle } from '../profile/profile-section-toggle.js';
import { isEmptyValue, RecordValue } from './record-value.js';

/**
 * Three days, or 259,200,000 ms. Only a greater age counts as stale.
 */
const STALE_AFTER_MS = 72 * 60 * 60 * 1000;

type ProfileRecordProps = {
  profile: JsonRecord;
  /**
   * By section key, where an absent key counts as closed. The parent stores this map in the node
   * data, so renaming a key in `listSections` loses the state saved under the old one.
   */
  openSections: Record<string, boolean>;
  /**
   * Gets the whole map with one key flipped, not just the change.
   */
  onChangeOpenSections: (openSections: Record<string, boolean>) => void;
};

/** The profile section by section, as it is stored. */
export function ProfileRecord({ profile, openSections, onChangeOpenSections }: ProfileRecordProps) {
  // A date that cannot be parsed gives NaN, and since comparisons with NaN are false, no hint
  // shows then.
  const lastUpdated = Date.parse(textOf(recordOf(profile.dynamic_context).last_updated));
  return (
    <div className="mt-2 border-line border-t pt-1">
      {Date.now() - lastUpdated > STALE_AFTER_MS && (
        <p className="py-1 text-sun text-xs">Dynamic context may be stale. Consider a quick check-in.</p>
      )}
      {listSections(profile).map(
        ({ key, title, icon, value }) =>
          !isEmptyValue(value) && (
            <ProfileSectionToggle
              key={key}
              {...{ title, icon }}
              isOpen={openSections[key] ?? false}
              onToggle={() => onChangeOpenSections({ ...openSections, [key]: !openSections[key] })}
            >
              <RecordValue value={value} isProse={key === 'ai_summary_prose'} />
            </ProfileSectionToggle>
          ),
      )}
    </div>
  );
}

/**
 * Includes empty sections, which the caller leaves out. The keys must be unique, as they serve
 * both React and the map of open sections. The caller also goes by 'ai_summary_prose' to draw that
 * section as prose.
 */
function listSections(
  profile: JsonRecord,
): { key: string; title: string; icon: LucideIcon; value: unknown }[] {
  const { bullets } = recordOf(recordOf(profile.core_profile).ai_summary);
  // The short names become the field labels that `RecordValue` shows. If all three are absent, the
  // record built from them below counts as empty, and the section does not appear.
  const { custom_tools: tools, custom_workflows: workflows, notes } = recordOf(profile.tools_and_workflows);
  return [
    { key: 'dynamic', title: 'Dynamic Context', icon: Activity, value: profile.dynamic_context },
    {
      key: 'iprefs',
      title: 'Interaction Preferences',
      icon: SlidersHorizontal,
      value: profile.interaction_preferences,
    },
    {
      key: 'ai_summary_prose',
      title: 'AI Summary',
      icon: ScrollText,
      value: readSummary(profile),
    },
    { key: 'ai_summary_bullets', title: 'AI Summary Bullets', icon: List, value: bullets },
    { key: 'tools', title: 'Tools & Workflows', icon: Wrench, value: { tools, workflows, notes } },
    {
      key: 'communication',
      title: 'Communication Style',
      icon: MessageCircle,
      value: profile.communication_style,
    },
    { key: 'patterns', title: 'Working Patterns', icon: BrainCircuit, value: profile.working_patterns },
    { key: 'expertise', title: 'Domain Expertise', icon: GraduationCap, value: profile.domain_expertise },
    { key: 'values', title: 'Values & Priorities', icon: Gem, value: profile.values_and_priorities },
  ];
}
