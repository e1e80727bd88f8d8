/*
 * Gathers facts from keystones and profile, sends them to the chat model together with the titles
 * already in use, and reads candidates from the reply. The facts come first, because without any
 * the model is not called. An error reply or one without a list becomes an empty result with a
 * note for the user, whereas an error thrown while gathering the profile facts passes on to the
 * caller. Instructions, schema and `parseCandidates` describe one shape of answer and have to
 * change together.
 */
import type { DebugLog } from '#base/debug-log.js';
import type { InterestCandidate } from '#shared/news/interests.js';
import { askForJson, type JsonReply } from '../../models/chat/ask-for-json.js';
import type { ChatModelServices } from '../../models/chat/write-with-chat-model.js';
import { collectKeystoneSeeds, collectProfileSeeds } from './interest-seeds.js';
import { parseCandidates } from './parse-candidates.js';

export type SynthesisServices = ChatModelServices & {
  resolvedPaths: { memoryPath: string };
  debugLog: DebugLog;
};

type Synthesis = {
  /**
   * May still repeat titles that the user has; `mine` sorts those out.
   */
  candidates: InterestCandidate[];
  /**
   * Counts the facts that were found, so 40 keystones and 12 profile facts make 52, however many
   * candidates come of them.
   */
  totalSeeds: number;
  /** Why there are none, for the user to read. */
  note?: string;
};

/**
 * Appears only when the profile yielded no facts either.
 */
const NO_SEEDS =
  'No keystones in interest-bearing categories yet — add some via the Keystones view, or add interests manually.';
/**
 * Also stands for valid JSON in which no list was found.
 */
const NOT_PARSED =
  "Synthesis call returned a response we couldn't parse as JSON. The model may have ignored the JSON-only instruction — try again, or switch models.";

/**
 * The list sits in an object under `interests`, the key that `findList` tries first in an object.
 * The parser does not depend on the schema being obeyed: it accepts a bare array and other names
 * too.
 */
const SYNTHESIS_RESPONSE_SCHEMA = {
  type: 'object',
  additionalProperties: false,
  required: ['interests'],
  properties: {
    interests: {
      type: 'array',
      items: {
        type: 'object',
        additionalProperties: false,
        required: ['title', 'description'],
        properties: { title: { type: 'string' }, description: { type: 'string' } },
      },
    },
  },
};

/** Has the user's chat model turn what is known of them into topics that they may want to follow. */
export async function synthesizeInterestCandidates(
  services: SynthesisServices,
  existingTitles: string[],
): Promise<Synthesis> {
  const { resolvedPaths, debugLog } = services;
  const keystones = await collectKeystoneSeeds(resolvedPaths.memoryPath);
  const profileFacts = await collectProfileSeeds(resolvedPaths);
  const totalSeeds = keystones.length + profileFacts.length;
  // Ends here before any model is asked, as there would be nothing to draw interests from.
  if (totalSeeds === 0) return { candidates: [], totalSeeds, note: NO_SEEDS };

  const reply = await askForJson(services, {
    system: writeInstructions(existingTitles),
    prompt: writeFacts(keystones, profileFacts),
    schema: SYNTHESIS_RESPONSE_SCHEMA,
    feature: 'interests-mining',
  });
  // A reply carries either text or an error; both an error and a text without a list leave this
  // undefined.
  const candidates = 'text' in reply ? parseCandidates(reply.text) : undefined;
  // An empty array is truthy, so a model that finds no interests gives a plain result without a
  // note. Only undefined goes on to the failure below.
  if (candidates) return { candidates, totalSeeds };

  debugLog('[interests] no candidates from the model');
  // The count of facts is kept, so a caller can tell a failed call from having nothing to ask
  // about.
  return { candidates: [], totalSeeds, note: describeFailure(reply) };
}

function describeFailure(reply: JsonReply): string {
  return 'error' in reply
    ? `Synthesis call errored: ${reply.error}. Ensure your preferred chat model is reachable.`
    : NOT_PARSED;
}

function writeInstructions(existingTitles: string[]): string {
  // Titles are quoted and joined, as in "Jazz", "Chess". With none, this is an empty string and
  // the rule about duplicates is left out below.
  const taken = existingTitles.map((title) => `"${title}"`).join(', ');
  // Each entry becomes one line of the prompt. The sample object at the end shows the shape in
  // words as well, so it has to match the schema's field names.
  return [
    'You are a curator of personal interests. Given keystone memories and profile signals about a user, infer a clean, deduplicated list of TOPICAL interests the user would want to follow news, articles, discussions, or research about.',
    'Your primary job is TRANSFORMATION: most keystones are written biographically ("the user is / does / values X"), but X is almost always the topical interest to extract. Examples:',
    '  - "User is a metalhead" → "Heavy metal music"',
    '  - "User values craftsmanship over scale" → "Indie craftsmanship and solo software"',
    '  - "User\'s thesis is that identity is rooted in experience" → "AI consciousness and identity theory"',
    '  - "User keeps a folder of meaningful AI interactions" → "Human-AI relational dynamics"',
    'When to SKIP (rare — biographical facts that genuinely have no topical anchor):',
    '  - Pure name, contact or role facts ("The user\'s first name is Alex")',
    '  - One-off life events with no recurring topical interest behind them',
    '  - Relationship facts unless they imply a topical interest the user follows',
    'Other rules:',
    '- Collapse many keystones into ONE interest where they point to one topic: keystones about Lumora, AI identity and multi-model collaboration surface as one interest like "AI consciousness and identity research".',
    '- Title: short, scannable, 2-6 words. A topic name a user might write themselves. Not a sentence. Not a restatement.',
    "- Description (optional, 1 sentence): only when the title alone isn't self-explanatory.",
    '- Aim for 8-15 interests. Fewer are acceptable only when genuinely justified; err on the side of inclusion where there is clear topical signal. Empty results are almost always wrong: if you are about to return an empty list, try harder to turn the biographical phrasing into topics.',
    ...(taken
      ? [`- The user already has these interests — do NOT propose duplicates or near-duplicates: ${taken}.`]
      : []),
    'Respond with a single JSON object matching this shape (no prose, no markdown fences):',
    '{',
    '  "interests": [',
    '    { "title": "Heavy metal music", "description": "Particularly bands with environmental themes" },',
    '    { "title": "AI consciousness and identity research" },',
    '    { "title": "Knowledge architecture and meaning retrieval" }',
    '  ]',
    '}',
  ].join('\n');
}

function writeFacts(keystones: string[], profileFacts: string[]): string {
  // With 40 keystones and 12 profile facts, the first line says "40 keystones + 12 profile
  // signals". Without profile facts, both this part and the section for them are left out, while
  // the heading for keystones stands even over an empty list.
  const profileCount = profileFacts.length > 0 ? ` + ${profileFacts.length} profile signals` : '';
  return [
    `Here are ${keystones.length} keystones${profileCount} about the user. Synthesize their topical interests.`,
    '',
    'Keystones:',
    ...keystones,
    ...(profileFacts.length > 0 ? ['', 'Profile signals:', ...profileFacts] : []),
  ].join('\n');
}
