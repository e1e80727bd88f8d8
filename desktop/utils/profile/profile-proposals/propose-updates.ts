/*
 * Asks a chat model which profile fields the user's recent memories show to be outdated, and
 * returns its answer as proposals for the user to decide on. The profile, earlier rejections and
 * memories go out as one JSON prompt. The reply is parsed, and each proposal is then checked
 * against the proposable fields and the stored rejections, since the instructions alone do not
 * bind the model. Nothing is written to the profile here.
 */
import { withoutTurn } from '#shared/memory/turn-tag.js';
import type { ProfileProposal, ProfileProposals } from '#shared/profile/profile.js';
import { fieldOf } from '#shared/profile/profile-portrait.js';
import { cutText } from '#shared/texts/cut-text.js';
import { DAY_MS } from '#shared/values/durations.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { newestFirst, timeOf } from '#store/records/memory-entry.js';
import { askForJson, type JsonReply } from '../../models/chat/ask-for-json.js';
import type { ChatModelServices } from '../../models/chat/write-with-chat-model.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';
import { isRejected } from './apply-proposals.js';
import { PROPOSABLE_PATHS, toFieldValue } from './proposable-fields.js';

const MAX_AGE_MS = 30 * DAY_MS;
const MAX_MEMORIES = 50;
const MAX_MEMORY_LENGTH = 500;
const MAX_PROPOSALS = 8;

/**
 * Values are asked for as texts even where the field is a list, so lists arrive as JSON in a text
 * and `toFieldValue` unpacks them.
 */
const TEXT = { type: 'string' };
const PROPOSAL_FIELDS = {
  section: TEXT,
  sectionLabel: TEXT,
  currentValue: TEXT,
  proposedValue: TEXT,
  rationale: TEXT,
  confidence: { type: 'number' },
};
/**
 * `required` is derived from the same object as `properties`, so a field added there is required
 * at once.
 */
const SCHEMA = {
  type: 'object',
  additionalProperties: false,
  required: ['proposals'],
  properties: {
    proposals: {
      type: 'array',
      items: {
        type: 'object',
        additionalProperties: false,
        required: Object.keys(PROPOSAL_FIELDS),
        properties: PROPOSAL_FIELDS,
      },
    },
  },
};

/**
 * The limit and the allowed sections are filled in from the constants that the code enforces
 * afterwards, so both change together.
 */
const INSTRUCTIONS = `You are a profile analyst. From a user's current profile and their recent activity, suggest specific updates to the profile fields.
Return ONLY strict JSON (no markdown fences) matching this structure:
{"proposals": [{"section": "dotted.path.to.field", "sectionLabel": "Human-readable section name", "currentValue": "current value or summary", "proposedValue": "new value", "rationale": "why this change", "confidence": 0.0-1.0}]}
Rules:
- Max ${MAX_PROPOSALS} proposals
- Only suggest changes where memories clearly indicate the profile is outdated
- section must be one of: ${PROPOSABLE_PATHS.join(', ')}
- For array fields, proposedValue should be the full new array as JSON string
- confidence: 0.9+ = very confident, 0.7-0.9 = likely, 0.5-0.7 = suggestion
- Do NOT propose trivial or cosmetic changes
- Do NOT propose again what the user has rejected (rejected_proposals)
- If no updates are warranted, return {"proposals": []}`;

/** Has a model compare the profile with the newest memories. Never rejects for the model's sake. */
export async function proposeUpdates(
  services: ChatModelServices & { memoryManager: Pick<MemoryManager, 'getMemories'> },
  profile: JsonRecord,
  nowMs: number,
): Promise<ProfileProposals> {
  // Finding no memories does not end the run: the model is still asked, and `memoriesAnalyzed` is
  // 0.
  const memories = await findRecentMemories(services.memoryManager, nowMs);
  const reply = await askForJson(services, {
    system: INSTRUCTIONS,
    prompt: JSON.stringify({
      current_profile: describeProfile(profile),
      rejected_proposals: listOf(profile._rejectedProposals),
      recent_memories: memories.map((memory) => ({
        content: cutText(writeForModels(memory), MAX_MEMORY_LENGTH),
        type: memory.type,
        tags: withoutTurn(memory.tags),
        timestamp: memory.timestamp,
      })),
    }),
    schema: SCHEMA,
    feature: 'profile-propose-updates',
  });
  // An empty list is truthy, so "nothing to propose" carries no error, while undefined adds one
  // beside an empty list of proposals.
  const proposed = readProposals(reply);
  // Unusable proposals go before the cut, so they take none of the 8 places: of 10 with 3 refused,
  // 7 remain. Ids are numbered after it and run without gaps from `prop_<nowMs>_0`.
  return {
    proposals: listOf(proposed)
      .flatMap((proposal) => toProposal(proposal, profile) ?? [])
      .slice(0, MAX_PROPOSALS)
      .map((proposal, place) => ({ ...proposal, id: `prop_${nowMs}_${place}` })),
    memoriesAnalyzed: memories.length,
    generatedAt: new Date(nowMs).toISOString(),
    ...(!proposed && { error: describeFailure(reply) }),
  };
}

async function findRecentMemories(memoryManager: Pick<MemoryManager, 'getMemories'>, nowMs: number) {
  // A failed read counts as having no memories, so that it does not reject the whole request.
  const memories = await memoryManager.getMemories().catch(() => []);
  const recent = memories.filter(
    // Links between memories say nothing, and every new memory brings some.
    (entry) => entry.type !== 'related_edge' && timeOf(entry) > nowMs - MAX_AGE_MS,
  );
  // Sorted before the cut, so that the 50 kept are the newest ones.
  return newestFirst(recent).slice(0, MAX_MEMORIES);
}

function describeProfile(profile: JsonRecord): JsonRecord {
  // The short text is itself made from other profile fields, so it would only repeat them to the
  // model.
  const { micro_prompt: _, ...core_profile } = recordOf(profile.core_profile);
  return {
    core_profile,
    tools_and_workflows: recordOf(profile.tools_and_workflows),
    domain_expertise: listOf(profile.domain_expertise),
    values_and_priorities: listOf(profile.values_and_priorities),
    working_patterns: recordOf(profile.working_patterns),
    communication_style: recordOf(profile.communication_style),
    dynamic_context: recordOf(profile.dynamic_context),
    interaction_preferences: recordOf(profile.interaction_preferences),
  };
}

/** Undefined when the model gave no usable answer, which is something else than nothing to propose. */
function readProposals(reply: JsonReply): unknown[] | undefined {
  // A reply without a text is a failure, whose message `describeFailure` passes on.
  const answer = 'text' in reply ? parseModelJson(reply.text) : undefined;
  return isRecord(answer) && Array.isArray(answer.proposals) ? answer.proposals : undefined;
}

/** Undefined for what could not be applied, and for what the user has already rejected. */
function toProposal(value: unknown, profile: JsonRecord): ProfileProposal | undefined {
  const given = recordOf(value);
  // Stored profiles sit under this key in their document, and a model may include it in the path.
  // The table has no such prefix: `kestrelbAY_profile.core_profile.name` becomes
  // `core_profile.name`.
  const section = textOf(given.section).replace(/^kestrelbAY_profile\./, '');
  const { proposedValue } = given;
  // Checks the path as well, since an unknown section also gives undefined.
  if (toFieldValue(section, proposedValue) === undefined) return undefined;
  if (isRejected(profile, { section, proposedValue })) return undefined;
  const stored = fieldOf(profile, section);
  // `proposeUpdates` sets the real id once the order is final. Without a label, the path serves as
  // one: `core_profile.primary_focus` reads "core profile primary focus".
  return {
    id: '',
    section,
    sectionLabel: textOf(given.sectionLabel) || section.replace(/[._]/g, ' '),
    // The list itself, not the model's account: an approval changes only what differs from it.
    currentValue: Array.isArray(stored) ? stored : (given.currentValue ?? ''),
    proposedValue,
    rationale: textOf(given.rationale),
    confidence: typeof given.confidence === 'number' ? given.confidence : 0.5,
  };
}

function describeFailure(reply: JsonReply): string {
  // Tells a call that failed from one that was answered with something other than the expected
  // JSON.
  return 'error' in reply ? reply.error : 'The model gave no readable answer';
}
