/*
 * Builds the texts that ask a chat model to write a bio or to refine one, a system prompt and a
 * user prompt for each. The system prompts hold the rules for length, person and voice; the user
 * prompts hold the material, which is the gathered context for a new bio and the present draft for
 * a refinement. The functions only join strings: each part of an array becomes a line of its own,
 * and an empty string makes a blank one.
 */
import type { BioPerspective, BioPreset, BioRecord } from '#shared/profile/bios.js';
import type { ContextAssembly } from './bio-context.js';
import { effectiveTargetLength } from './bio-record.js';

/**
 * Keyed by BioPreset, so a new preset does not compile until it has its guidance. The lengths
 * named in these texts stand in the same prompt as the target from effectiveTargetLength, so a
 * change of one calls for a look at the other.
 */
const PRESET_GUIDANCE: Record<BioPreset, string> = {
  byline:
    'Write a tight byline of 1-2 sentences, for the author line of an article or the introduction of a podcast guest. Lead with the current role and the most resonant identifier. No throat-clearing and no "passionate about" filler: the first clause must show what the person actually does, and their angle on it.',
  'short-bio':
    'Write a bio of about 50 words in a single paragraph, for a speaker bio, a conference programme or a partner site. Give the role, what the person builds or is known for, and one concrete differentiator. No list of credentials, unless one of them is the headline.',
  'about-page':
    'Write an About-page bio of roughly 300 words in 2-4 paragraphs. It is a narrative, not a CV. Lead with what the person is doing and why it matters, weave in background where it explains the why, and close with a stance or an invitation instead of credentials. No corporate register ("passionate about", "thrilled to"). Warm but substantive; honest beats impressive.',
};

const PERSPECTIVE_GUIDANCE: Record<BioPerspective, string> = {
  'first-person':
    'Write in FIRST PERSON (I, my). The person speaks for themselves on their own page: direct and owned, with no narration by a third party.',
  'third-person':
    'Write in THIRD PERSON (the user\'s name, they, their). The person is introduced by someone else: an editor, a host, a speaker bureau. Use the name, as the context gives it, where it is needed, and pronouns otherwise. Never "the author" or "the subject".',
};

/**
 * Picks the guidance by the bio's own preset and perspective. The length is a band and not a
 * limit: a target of 300 words allows about 225 to 375.
 */
export function generatorSystemPrompt(bio: BioRecord): string {
  return [
    'You are a biographical-copy writer working from the context below.',
    'Produce one clean draft that suits its purpose. Output ONLY the bio text: no preamble, no caveats, no headers, and no lead-in such as "Here is the bio:".',
    '',
    PRESET_GUIDANCE[bio.preset],
    '',
    PERSPECTIVE_GUIDANCE[bio.perspective],
    '',
    `Target length: ~${effectiveTargetLength(bio)} words. Treat this as a target, not a hard limit, but stay within ~25% of it. Going significantly over loses the format; significantly under feels thin.`,
    '',
    'Voice rules:',
    '- No generic openers ("passionate about", "dedicated to", "thrilled to").',
    '- No stacks of three adjectives.',
    '- Names of products, people and places verbatim from the context, never invented.',
    '- Where the context contradicts itself, prefer the most recent and most specific signal.',
    '- Read like a human wrote it, without the tells of a language model.',
  ].join('\n');
}

/**
 * Takes what assembleContext returns. Its block and its list of sources are empty together, so the
 * line about missing sources and "(no context surfaced)" appear together too, and the model is
 * asked for a placeholder.
 */
export function generatorUserPrompt(bio: BioRecord, { contextBlock, sourcesUsed }: ContextAssembly): string {
  // A directive of spaces alone counts as none, and its heading is left out with it.
  const directive = bio.directive.trim();
  return [
    `Preset: ${bio.preset}`,
    `Perspective: ${bio.perspective}`,
    `Target length: ~${effectiveTargetLength(bio)} words.`,
    ...(directive ? ['', 'User directive (shape control — emphasize / avoid):', directive] : []),
    '',
    sourcesUsed.length > 0
      ? `Context sources included: ${sourcesUsed.join(', ')}.`
      : 'No context sources were available — generate a generic placeholder and note its placeholder nature in the first line.',
    '',
    '---',
    contextBlock || '(no context surfaced)',
    '---',
    'Write the bio now.',
  ].join('\n');
}

/**
 * The preset's guidance is left out here: the instruction leads, while length, person and voice
 * still bind the draft.
 */
export function refinerSystemPrompt(bio: BioRecord): string {
  return [
    'You are refining a biographical draft based on a specific editor instruction.',
    `Target length: ~${effectiveTargetLength(bio)} words. Treat the instruction as the priority signal; don't change anything the instruction doesn't ask you to.`,
    bio.perspective === 'first-person'
      ? 'Stay in first person (I, my).'
      : "Stay in third person (the user's name, they), and use the person's name where it is needed.",
    'Output ONLY the revised bio text. No preamble, no explanation of the changes, no "Here is the revision:". Just the new draft.',
    'Voice rules:',
    '- No "passionate about", "thrilled to" or other generic tells of a language model.',
    '- Names verbatim, never invented or rephrased.',
    '- Where the instruction conflicts with a fact in the draft, decide whether the user corrects a fact (then the correction holds) or asks for another tone (then the facts stay).',
  ].join('\n');
}

/**
 * The gathered context is not repeated here, so facts have to come from the draft and the
 * instruction. The instruction goes in as it is; the draft loses the blank space around it.
 */
export function refinerUserPrompt({ draft }: BioRecord, instruction: string): string {
  return [
    'Editor instruction:',
    instruction,
    '',
    '---',
    '',
    'Current draft:',
    draft.trim(),
    '',
    '---',
    '',
    'Produce the revised draft.',
  ].join('\n');
}
