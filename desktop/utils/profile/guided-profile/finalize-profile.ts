/*
 * Has a model write a short portrait of the stored profile and saves it under core_profile. The
 * profile is read first to build the prompt and again inside the change callback, since it may
 * have been edited while the model was writing. The answer becomes a portrait or null: a portrait
 * is merged into the newest stored fields, and without one a placeholder is written where no
 * summary stands yet. The result reports success either way and carries an error text when there
 * was no portrait.
 */
import { isDeepStrictEqual } from 'node:util';
import type { FinalizedProfile } from '#shared/profile/guided-profile.js';
import { NO_SUMMARY, readSummary } from '#shared/profile/profile-portrait.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { wordsOf } from '../../models/model-output/field-text.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';
import { bulletsFromProfile } from '../profile-export/summary-bullets.js';
import { microPromptSource } from '../profile-store/profile-changes.js';
import { profileOf } from '../profile-store/profile-document.js';
import type { ProfileStore } from '../profile-store/profile-store.js';
import { type ProfileWriterServices, writeForProfile } from '../profile-summary/profile-writer.js';

type FinalizeServices = ProfileWriterServices & {
  profileStore: Pick<ProfileStore, 'readText' | 'changeProfile'>;
};

type Portrait = { markdown: string; bullets: string[]; microPrompt: string };

const MAX_BULLETS = 10;

const SYSTEM_PROMPT = `You write compact, portable user profiles based on canonical profile fields.
Generate THREE outputs in strict JSON (no markdown fences):
1. ai_generated_summary: 6-9 sentences of polished third-person prose. Focus on role and identity, current focus, working style, tools, collaboration, domains and values. Do not describe the interview, tools used to collect the data, ids, prompts or the process. The fields hold over an older summary that stands among them.
2. bullets: 6-10 short factual bullets. No labels, no sub-bullets.
3. micro_prompt: a compact first-person context prompt of about 200-300 tokens for pasting into any assistant's custom instructions. Self-contained and portable; covers who the user is, how they work, what they value and their current focus. Start with "I'm [name]..." — do NOT exceed 300 tokens.
Respond ONLY with: {"ai_generated_summary": "...", "bullets": ["..."], "micro_prompt": "..."}`;

/** Has a model sum up the profile's fields. Without one, a summary that is there stays. Null where no profile is. */
export async function finalizeProfile(services: FinalizeServices): Promise<FinalizedProfile | null> {
  const stored = await services.profileStore.readText();
  if (stored === null) return null;
  const described = profileOf(JSON.parse(stored));
  const { text, problem } = await writeForProfile(services, {
    system: SYSTEM_PROMPT,
    prompt: JSON.stringify(microPromptSource(described)),
    maxTokens: 2048,
    route: '/api/profile/finalize',
    feature: 'profile-finalize',
  });
  const portrait = readPortrait(text);

  // Set inside the callback to the profile as it stands at the moment of writing. It gives the
  // result a profile to show when changeProfile hands back none, and starts as the described one
  // in case the callback does not run.
  let newest = described;
  const changed = await services.profileStore.changeProfile(
    'model',
    (stored) => {
      newest = stored ?? described;
      return portrait ? withPortrait(newest, described, portrait) : withPlaceholder(newest);
    },
    { hasNewMicroPrompt: Boolean(portrait) },
  );
  return {
    success: true,
    kestrelbAY_profile: changed ?? newest,
    ...(!portrait && {
      error: `No model could write a new summary: ${problem ?? 'its answer could not be read'}`,
    }),
  };
}

/** Null for an answer that tells nothing, such as a broken off one. */
function readPortrait(answer: string): Portrait | null {
  const value = parseModelJson(answer);
  if (!isRecord(value)) {
    // Text that opens with a code fence or a bracket, or that holds the summary's key anywhere, is
    // JSON that failed to parse and must not be shown as a summary. Other text counts as prose:
    // "Ana builds maps." becomes the markdown as it stands, with no bullets and no micro prompt.
    const isProse = answer !== '' && !/^\s*(?:```|[[{])|"ai_generated_summary"/.test(answer);
    return isProse ? { markdown: answer, bullets: [], microPrompt: '' } : null;
  }
  const markdown = textOf(value.ai_generated_summary).trim();
  // Blank bullets go before the cut, so they take up no places: of 12 bullets with two blank ones,
  // the other ten are kept.
  const bullets = listOf(value.bullets)
    .map((bullet) => wordsOf(bullet).trim())
    .filter(Boolean);
  const microPrompt = textOf(value.micro_prompt).trim();
  // The summary decides. Without it the bullets and the micro prompt are given up too, and the
  // caller treats the answer as unreadable.
  return markdown ? { markdown, bullets: bullets.slice(0, MAX_BULLETS), microPrompt } : null;
}

/**
 * The first argument is what is stored now, the second what the model was shown. The result is
 * built on the first, so edits made in between survive.
 */
function withPortrait(profile: JsonRecord, described: JsonRecord, portrait: Portrait): JsonRecord {
  const { markdown, bullets, microPrompt } = portrait;
  // The old micro_prompt is left out here and a new one is added below only if the fields have not
  // changed, so the profile ends up with the new one or with none.
  const { micro_prompt: _, ...core_profile } = recordOf(profile.core_profile);
  // The user may have corrected a field while the model wrote of the old one.
  const isAsDescribed = isDeepStrictEqual(microPromptSource(profile), microPromptSource(described));
  return {
    ...profile,
    core_profile: {
      ...core_profile,
      ai_summary: {
        markdown,
        bullets: bullets.length > 0 ? bullets : bulletsFromProfile(profile, markdown),
      },
      ...(microPrompt && isAsDescribed && { micro_prompt: microPrompt }),
    },
  };
}

function withPlaceholder(profile: JsonRecord): JsonRecord | null {
  // Null stands for no change: an existing summary is worth more than the placeholder.
  if (readSummary(profile)) return null;
  const ai_summary = { markdown: NO_SUMMARY, bullets: bulletsFromProfile(profile, NO_SUMMARY) };
  return { ...profile, core_profile: { ...recordOf(profile.core_profile), ai_summary } };
}
