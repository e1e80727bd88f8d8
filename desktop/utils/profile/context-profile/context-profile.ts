/*
 * Builds one record about the user from the stored profile, what they said at set-up, a summary,
 * keystones and recent conversations. The profile document is read and parsed first, since the
 * later steps need it; the other sources are then read side by side. The profile merged with the
 * set-up answers feeds only the identity and the micro rendering. The detailed sections, the
 * metadata and the freshness come from the stored profile alone.
 */
import { type Clock, systemClock } from '#base/clock/clock.js';
import { readPortrait } from '#shared/profile/profile-portrait.js';
import { introduceUser } from '#shared/profile/user-profile.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { isProfileDocument, profileOf } from '../profile-store/profile-document.js';
import type { ProfileStore } from '../profile-store/profile-store.js';
import { openUserIdentity } from '../profile-store/user-identity.js';
import { withoutReplaced } from './current-keystones.js';
import { renderMicroProfile } from './micro-rendering.js';
import { listRecentConversations } from './recent-conversations.js';
import { measureFreshness } from './section-freshness.js';

/**
 * `keystoneIndexUtils` may be absent, in which case the record simply has no keystones.
 */
export type ContextProfileOptions = Pick<
  RouteContext,
  'memoryManager' | 'keystoneIndexUtils' | 'getKeystoneBaseDir' | 'getProfileDir'
> & {
  profileStore: Pick<ProfileStore, 'readText'>;
  clock?: Clock;
};

/** All that is known of the user in one record, for the canvas and for texts about them. Writes nothing. */
export async function readContextProfile({
  profileStore,
  memoryManager,
  keystoneIndexUtils,
  getKeystoneBaseDir,
  getProfileDir,
  clock = systemClock,
}: ContextProfileOptions) {
  // Without stored text this parses 'null' and goes on with no document. Text that is not JSON, or
  // a failing read, rejects the whole call, unlike the sources below that fall back on their own.
  const document: unknown = JSON.parse((await profileStore.readText()) ?? 'null');
  const hasProfile = isProfileDocument(document);
  const profile = profileOf(document);
  // Read once, so that the micro rendering, the timestamp and the freshness all count from the
  // same moment.
  const now = clock.now();
  // A broken index or store costs its own part only.
  const [introduction, aiSummary, keystoneBullets, conversationSummaries] = await Promise.all([
    // What users say of themselves in the set-up holds until there is a profile.
    openUserIdentity(getProfileDir())
      .read()
      .catch(() => null),
    readPortrait(profile) || memoryManager.getIdentitySummary().catch(() => null),
    listKeystones(keystoneIndexUtils, getKeystoneBaseDir).catch(() => []),
    listRecentConversations(memoryManager).catch(() => []),
  ]);
  // Kept apart from `profile`, so that set-up answers can give a name before there is a profile,
  // while `hasProfile` still holds the rendering at an empty text.
  const introduced = introduction ? introduceUser(profile, introduction) : profile;
  const core = recordOf(introduced.core_profile);
  return {
    identity: {
      name: textOf(core.name),
      profession: textOf(core.profession),
      primaryFocus: textOf(core.primary_focus),
      aiSummary: aiSummary ?? '',
    },
    surface: { keystoneBullets, conversationSummaries, recentProjects: [] },
    ...describeProfile(profile),
    microRendering: hasProfile ? renderMicroProfile(introduced, now).rendering : '',
    metadata: {
      hasProfile,
      generatedAt: profile.generated_at ?? null,
      generationMethod: profile.generation_method ?? null,
      timestamp: new Date(now).toISOString(),
    },
    sectionFreshness: measureFreshness(profile, now),
  };
}

async function listKeystones(
  keystones: ContextProfileOptions['keystoneIndexUtils'],
  getKeystoneBaseDir: () => string,
): Promise<string[]> {
  // Absent utilities, an empty index and one without `approved` all come out as an empty list.
  const { approved = [] } = (await keystones?.readIndex(getKeystoneBaseDir())) ?? {};
  // Project keystones go first, so a global keystone replaced by one of a project stays: its
  // replacement is no longer among the ids that `withoutReplaced` looks through. An entry without
  // a category reads "[note] ...".
  return withoutReplaced(approved.filter(({ projectId }) => !projectId)).map(
    ({ category, content }) => `[${category || 'note'}] ${content}`,
  );
}

/**
 * Gives the three top-level parts that the caller spreads into its record, under the names its
 * readers use. The sections are read through `recordOf`, `listOf` and `textOf`, so the shape stays
 * the same when a section is missing. `last_updated` and `humor_ok` pass through as stored, and
 * only null or undefined gets the default there.
 */
function describeProfile(profile: JsonRecord) {
  const tools = recordOf(profile.tools_and_workflows);
  const communication = recordOf(profile.communication_style);
  const patterns = recordOf(profile.working_patterns);
  const present = recordOf(profile.dynamic_context);
  const preferences = recordOf(profile.interaction_preferences);
  return {
    profile: {
      tools: {
        development_tools: listOf(tools.development_tools),
        platforms_used: listOf(tools.platforms_used),
        custom_tools: listOf(tools.custom_tools),
        custom_workflows: listOf(tools.custom_workflows),
      },
      values: listOf(profile.values_and_priorities),
      domains: listOf(profile.domain_expertise),
      communicationStyle: {
        tone: textOf(communication.tone),
        examples: listOf(communication.examples),
        notes: textOf(communication.notes),
      },
      workingPatterns: { approach: textOf(patterns.approach), notes: textOf(patterns.notes) },
    },
    dynamicContext: {
      todayFocus: textOf(present.today_focus),
      currentBlockers: listOf(present.current_blockers),
      nextMilestones: listOf(present.next_milestones),
      workMode: textOf(present.work_mode),
      lastUpdated: present.last_updated ?? null,
    },
    interactionPrefs: {
      formatPref: textOf(preferences.format_pref),
      autonomyLevel: textOf(preferences.autonomy_level),
      uncertaintyHandling: textOf(preferences.uncertainty_handling),
      // Readers know the field by this name.
      responseSyle: textOf(preferences.response_style),
      debuggingStyle: textOf(preferences.debugging_style),
      tone: textOf(preferences.tone),
      humorOk: preferences.humor_ok ?? false,
    },
  };
}
