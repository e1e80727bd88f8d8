import { isDeepStrictEqual } from 'node:util';
import { systemClock } from '#base/clock/clock.js';
import type { PromotionResult } from '#shared/profile/profile.js';
import { listUserFacts, readPortrait, readSummary, timeOfSummary } from '#shared/profile/profile-portrait.js';
import { introduceUser } from '#shared/profile/user-profile.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import {
  buildExportDocument,
  type ExportDocumentServices,
  readUserIdentity,
} from '../profile-export/export-document.js';
import { bulletsFromProfile } from '../profile-export/summary-bullets.js';
import { keepUserWords, microPromptSource } from '../profile-store/profile-changes.js';
import type { ProfileStore } from '../profile-store/profile-store.js';
import { deriveStructuredFieldsFromSummary } from './derive-fields.js';
import { generateMicroPromptFromProfile } from './micro-prompt.js';
import type { ProfileWriterServices } from './profile-writer.js';

type PromotionServices = ExportDocumentServices &
  ProfileWriterServices & { profileStore: Pick<ProfileStore, 'readProfile' | 'changeProfile'> };

type Promotion = {
  summary: string;
  /** Names the caller in the history and in logs. */
  trigger: 'identity-save' | 'auto-generate';
  /** The user chose the local model for this summary, so no provider may see it. */
  isLocal?: boolean;
};

/** Puts a new portrait in the place of the old one. */
type Renew = (stored: JsonRecord) => JsonRecord;

/** What only the user sets, and no portrait tells. */
const USER_SECTIONS = [
  'guided_inputs',
  'values_tags',
  'dynamic_context',
  'interaction_preferences',
  '_rejectedProposals',
];

const DERIVED_SECTIONS = [
  'tools_and_workflows',
  'communication_style',
  'working_patterns',
  'domain_expertise',
  'values_and_priorities',
];

/** Makes a new summary the base of the profile, whose other fields follow it. Never rejects. */
export async function promoteSummaryToCanonical(
  services: PromotionServices,
  promotion: Promotion,
): Promise<PromotionResult> {
  const { trigger } = promotion;
  try {
    const renewAll = await prepareProfile(services, promotion).catch(() => {
      services.debugLog(`[profile] ${trigger}: only the summary is renewed`);
      return null;
    });
    await replaceProfile(services, promotion, renewAll ?? renewSummary(services, promotion), {
      keepsOthers: !renewAll,
    });
    return { promoted: true, mode: renewAll ? 'full' : 'fallback' };
  } catch {
    services.debugLog(`[profile] ${trigger}: the summary did not reach the profile`);
    return { promoted: false, mode: 'error' };
  }
}

async function replaceProfile(
  services: PromotionServices,
  { trigger, isLocal }: Promotion,
  renewAny: Renew,
  options: { keepsOthers: boolean },
): Promise<void> {
  const { profileStore } = services;
  const renew: Renew = (stored) => {
    const profile = renewAny(stored);
    const { ai_summary } = recordOf(profile.core_profile);
    const hasCorrections = readPortrait(stored) !== readSummary(stored);
    if (trigger !== 'identity-save' || !hasCorrections) return profile;
    const known_until = new Date(timeOfSummary(stored)).toISOString();
    return withSummary(profile, { ...recordOf(ai_summary), known_until });
  };
  const draft = renew((await profileStore.readProfile()) ?? {});
  const microPrompt = await generateMicroPromptFromProfile(services, draft, { isLocal });
  await profileStore.changeProfile(
    'model',
    (stored) => {
      const profile = renew(stored ?? {});
      // The user may have corrected a field while the model wrote of the old one.
      const isAsDescribed = isDeepStrictEqual(microPromptSource(profile), microPromptSource(draft));
      const { micro_prompt: _, ...core_profile } = recordOf(profile.core_profile);
      return {
        ...profile,
        core_profile: { ...core_profile, ...(microPrompt && isAsDescribed && { micro_prompt: microPrompt }) },
      };
    },
    { ...options, archiveReason: trigger, hasNewMicroPrompt: true },
  );
}

/** The whole profile anew: its fields are what a model reads out of the summary. */
async function prepareProfile(services: PromotionServices, { summary, isLocal }: Promotion): Promise<Renew> {
  const facts = listUserFacts((await services.profileStore.readProfile()) ?? {});
  const identity = await readUserIdentity(services);
  const fields = await deriveStructuredFieldsFromSummary(services, { ...identity, summary, facts, isLocal });
  const { kestrelbAY_profile: built } = await buildExportDocument(services, { summary, fields });

  return (stored) => {
    if (Object.keys(stored).length === 0) return built;
    const old = recordOf(stored.core_profile);
    const kept = fields ? USER_SECTIONS : [...USER_SECTIONS, ...DERIVED_SECTIONS];
    const core = {
      ...recordOf(built.core_profile),
      ...(!fields && old.primary_focus !== undefined && { primary_focus: old.primary_focus }),
    };
    const renewed = keepUserWords(stored, {
      ...introduceUser(
        { ...built, core_profile: core },
        { name: textOf(old.name), profession: textOf(old.profession) },
      ),
      ...Object.fromEntries(
        kept.filter((name) => stored[name] !== undefined).map((name) => [name, stored[name]]),
      ),
    });
    const markdown = readSummary(built);
    return withSummary(renewed, { markdown, bullets: bulletsFromProfile(renewed, markdown) });
  };
}

/** For when the profile cannot be built, such as without its memories: all but the summary stays. */
function renewSummary({ clock = systemClock }: PromotionServices, { summary }: Promotion): Renew {
  const generated_at = new Date(clock.now()).toISOString();
  return (stored) => {
    const { known_until: _, ...ai_summary } = recordOf(recordOf(stored.core_profile).ai_summary);
    return {
      generation_method: 'layer_2_guided',
      ...withSummary(stored, { ...ai_summary, markdown: summary }),
      generated_at,
    };
  };
}

function withSummary(profile: JsonRecord, ai_summary: JsonRecord): JsonRecord {
  return { ...profile, core_profile: { ...recordOf(profile.core_profile), ai_summary } };
}
