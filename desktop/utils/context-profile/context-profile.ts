/*
 * Gathers what is known of the user into one record. The stored profile document is read first,
 * since the fallback summary and the shaped sections depend on it; the set-up introduction, the
 * memory manager and the keystone index are then awaited together to fill the gaps. Text and list
 * fields pass through small coercing helpers, so a missing or mistyped one comes out as an empty
 * text or list.
 */
import type { JsonRecord } from '../../../src/shared/records.js';
import type { RouteContext } from '../../server/route-context.js';
import { type Clock, systemClock } from '../clock/clock.js';
import { isProfileDocument, toRecord } from '../profile-store/profile-document.js';
import type { ProfileStore } from '../profile-store/profile-store.js';
import { openUserIdentity } from '../profile-store/user-identity.js';
import { renderMicroProfile } from './micro-rendering.js';
import { toList, toText } from './profile-fields.js';
import { listRecentConversations } from './recent-conversations.js';
import { measureFreshness } from './section-freshness.js';

export type ContextProfileOptions = Pick<
  RouteContext,
  'memoryManager' | 'keystoneIndexUtils' | 'getKeystoneBaseDir' | 'getProfileDir'
> & {
  /**
   * Narrowed to reading, so this type offers no way to write the profile.
   */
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
  // An absent text is parsed as `'null'` and becomes the value null, not a parse error. A failed
  // read or malformed JSON still rejects the whole call: the catches below cover the other sources
  // only.
  const document: unknown = JSON.parse((await profileStore.readText()) ?? 'null');
  // TypeScript narrows `document` through this constant on the next line. The same flag later
  // decides whether a micro profile is rendered and is reported in the metadata.
  const hasProfile = isProfileDocument(document);
  const profile = hasProfile ? document.kestrelbAY_profile : {};
  const core = toRecord(profile.core_profile);
  // Read once, so that the rendering, the timestamp and the freshness all refer to the same
  // moment.
  const now = clock.now();
  // A broken index or store costs its own part only.
  const [introduction, aiSummary, keystoneBullets, conversationSummaries] = await Promise.all([
    // What users say of themselves in the set-up holds until there is a profile.
    openUserIdentity(getProfileDir())
      .read()
      .catch(() => null),
    readSummary(core) || memoryManager.getIdentitySummary().catch(() => null),
    listKeystones(keystoneIndexUtils, getKeystoneBaseDir).catch(() => []),
    listRecentConversations(memoryManager).catch(() => []),
  ]);
  // With `||`, an empty or mistyped profile name falls back to the introduction as well: a stored
  // name of 42 becomes '' and then the introduced name, or '' if there is none.
  return {
    identity: {
      name: toText(core.name) || (introduction?.name ?? ''),
      profession: toText(core.profession) || (introduction?.profession ?? ''),
      primaryFocus: toText(core.primary_focus),
      aiSummary: aiSummary ?? '',
    },
    surface: { keystoneBullets, conversationSummaries, recentProjects: [] },
    ...describeProfile(profile),
    microRendering: hasProfile ? renderMicroProfile(profile, now).rendering : '',
    metadata: {
      hasProfile,
      generatedAt: profile.generated_at ?? null,
      generationMethod: profile.generation_method ?? null,
      timestamp: new Date(now).toISOString(),
    },
    sectionFreshness: measureFreshness(profile, now),
  };
}

/**
 * The empty string is what makes the caller ask the memory manager; any text found here spares
 * that query.
 */
function readSummary({ ai_summary, ai_generated_summary }: JsonRecord): string {
  return toText(toRecord(ai_summary).markdown) || toText(ai_generated_summary);
}

async function listKeystones(
  keystones: ContextProfileOptions['keystoneIndexUtils'],
  getKeystoneBaseDir: () => string,
): Promise<string[]> {
  // Without index tools, or with an index that comes back empty-handed, the list is simply empty.
  const { approved = [] } = (await keystones?.readIndex(getKeystoneBaseDir())) ?? {};
  // Keystones tied to a project are left out. One with an empty category and the content "Ship
  // small" reads "[note] Ship small".
  return approved
    .filter(({ projectId }) => !projectId)
    .map(({ category, content }) => `[${category || 'note'}] ${content}`);
}

/**
 * The caller spreads this result into its record, so a new top-level key here must not clash with
 * `identity`, `surface` or the keys set after it. List items, `lastUpdated` and `humorOk` are
 * handed on as stored, without a check of their type.
 */
function describeProfile(profile: JsonRecord) {
  const tools = toRecord(profile.tools_and_workflows);
  const communication = toRecord(profile.communication_style);
  const patterns = toRecord(profile.working_patterns);
  const present = toRecord(profile.dynamic_context);
  const preferences = toRecord(profile.interaction_preferences);
  return {
    profile: {
      tools: {
        development_tools: toList(tools.development_tools),
        platforms_used: toList(tools.platforms_used),
        custom_tools: toList(tools.custom_tools),
        custom_workflows: toList(tools.custom_workflows),
      },
      values: toList(profile.values_and_priorities),
      domains: toList(profile.domain_expertise),
      communicationStyle: {
        tone: toText(communication.tone),
        examples: toList(communication.examples),
        notes: toText(communication.notes),
      },
      workingPatterns: { approach: toText(patterns.approach), notes: toText(patterns.notes) },
    },
    dynamicContext: {
      todayFocus: toText(present.today_focus),
      currentBlockers: toList(present.current_blockers),
      nextMilestones: toList(present.next_milestones),
      workMode: toText(present.work_mode),
      lastUpdated: present.last_updated ?? null,
    },
    interactionPrefs: {
      formatPref: toText(preferences.format_pref),
      autonomyLevel: toText(preferences.autonomy_level),
      uncertaintyHandling: toText(preferences.uncertainty_handling),
      // Readers know the field by this name.
      responseSyle: toText(preferences.response_style),
      debuggingStyle: toText(preferences.debugging_style),
      tone: toText(preferences.tone),
      humorOk: preferences.humor_ok ?? false,
    },
  };
}
