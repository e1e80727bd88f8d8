import type { JsonRecord } from '#shared/values/unknown-values.js';
import { requireWrittenText } from '../../models/model-output/require-written-text.js';
import { microPromptSource } from '../profile-store/profile-changes.js';
import { type ProfileWriterServices, writeForProfile } from './profile-writer.js';

/** Far more than the text takes, so that its last sentence is always finished. */
const MAX_TOKENS = 1024;

const SYSTEM_PROMPT = `You write compact first-person context prompts that people paste into the custom instructions of an AI assistant.

Rules:
- Open in the first person: "I'm [name]..." or similar.
- Aim at about 250 tokens, but prefer finishing a sentence: a complete thought at 280 tokens is better than a cut fragment at 250.
- Cover who the user is, how they work, what they value and their current focus, as flowing prose without section headers.
- Be specific and concrete: use the names of tools and domains from the profile. Its fields hold over an older summary that stands among them.
- Where the profile says "[redacted]", something is left out on purpose: write around it, and never guess what it was. Whatever else it tells, such as the name, is yours to use.
- Return the raw prompt text only: no preamble, no Markdown, no code fences.
- End on a complete sentence with a final punctuation mark, never mid-thought.`;

/** The user in a few sentences of their own, for any assistant. Empty when no model wrote them. */
export async function generateMicroPromptFromProfile(
  services: ProfileWriterServices,
  profile: JsonRecord,
  { isLocal }: { isLocal?: boolean } = {},
): Promise<string> {
  const { text } = await writeForProfile(services, {
    system: SYSTEM_PROMPT,
    prompt: `Profile to distill:\n\n${JSON.stringify(microPromptSource(profile), null, 2)}`,
    maxTokens: MAX_TOKENS,
    route: '/api/profile/micro-prompt',
    feature: 'profile-micro-prompt',
    localFeature: 'profile-finalize',
    isLocal,
  });
  try {
    return requireWrittenText(text);
  } catch {
    // A refusal is no text about the user either.
    return '';
  }
}
