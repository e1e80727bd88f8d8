/*
 * Turns a free-text summary of the user into the structured fields of a profile by asking a model
 * for JSON. The request carries the summary along with the known name, profession and facts; the
 * answer is parsed and then rebuilt field by field, so keys that were not asked for never get
 * through. Blank profiles are built by the same function, which gives both the same shape. Nothing
 * here stores the result.
 */
import type { UserIdentity } from '#shared/profile/user-profile.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { wordsOf } from '../../models/model-output/field-text.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';
import { type ProfileWriterServices, writeForProfile } from './profile-writer.js';

/** The fields of a profile that a summary tells of; those of the guided questions as well. */
export type StructuredFields = {
  primary_focus: string;
  domain_expertise: string[];
  values_and_priorities: string[];
  tools_and_workflows: {
    preferred_ai_models: string[];
    development_tools: string[];
    custom_tools: string[];
    notes: string;
  };
  communication_style: { tone: string; characteristics: string[] };
  working_patterns: Record<(typeof PATTERNS)[number], string>;
};

type DeriveRequest = UserIdentity & {
  summary: string;
  /** What the user has said of themselves, which the summary may not know. */
  facts?: string[];
  isLocal?: boolean;
};

const SHORTEST_SUMMARY = 50;
/**
 * StructuredFields takes its keys from this list, so a new entry does not compile until
 * toStructuredFields returns it as well. The shape in SYSTEM_PROMPT is plain text and has to be
 * changed by hand.
 */
const PATTERNS = ['approach', 'decision_making', 'collaboration_style', 'problem_solving', 'notes'] as const;

/**
 * The limits named here are only requests to the model; the list lengths that hold are those
 * enforced in toStructuredFields.
 */
const SYSTEM_PROMPT = `You extract structured profile fields from a user's narrative context summary. Return ONLY a JSON object of this shape, without preamble or code fences:

{
  "primary_focus": "<1-2 sentences on their current main focus>",
  "domain_expertise": ["<3-5 specific expertise areas>"],
  "values_and_priorities": ["<3-5 values or priorities they demonstrate>"],
  "tools_and_workflows": {
    "preferred_ai_models": ["<AI models/assistants they prefer, up to 5>"],
    "development_tools": ["<IDEs, editors, platforms they use, up to 5>"],
    "custom_tools": ["<3-5 core tools most central to how they work>"],
    "notes": "<1-2 sentences capturing their tool/workflow preferences>"
  },
  "communication_style": {
    "tone": "<short snake_case label, e.g. warm_conversational>",
    "characteristics": ["<3-4 notable traits>"]
  },
  "working_patterns": {
    "approach": "<2-4 word label>",
    "decision_making": "<2-4 word label>",
    "collaboration_style": "<2-4 word label>",
    "problem_solving": "<2-4 word label>",
    "notes": "<1-2 sentences on their preferred working style>"
  }
}

Rules:
- Be specific: use the names and terms of the summary itself.
- Avoid generic filler; give fewer items rather than pad a list.
- Keep labels short: two to four words, lower case, with underscores or spaces.
- Use an empty string or list for what cannot be derived. Never invent specifics.
- Return raw JSON only.`;

/** Null when no model could tell. */
export async function deriveStructuredFieldsFromSummary(
  services: ProfileWriterServices,
  { summary, name, profession, facts = [], isLocal }: DeriveRequest,
): Promise<StructuredFields | null> {
  // Surrounding blanks do not count: 49 characters of text answer null without asking a model, 50
  // go on.
  if (summary.trim().length < SHORTEST_SUMMARY) return null;
  // With the name Ada, no profession and the fact "Sails boats", the prompt lists "Name: Ada",
  // "Profession: (unknown)" and "Sails boats", each on a line with a dash.
  const known = [`Name: ${name || '(unknown)'}`, `Profession: ${profession || '(unknown)'}`, ...facts];
  const { text: answer } = await writeForProfile(services, {
    system: SYSTEM_PROMPT,
    prompt: `Summary to extract from:\n\n${summary}\n\nKnown facts (use to anchor but do not invent around):\n${known.map((fact) => `- ${fact}`).join('\n')}`,
    maxTokens: 2048,
    route: '/api/profile',
    feature: 'profile-finalize',
    isLocal,
  });
  const fields = parseModelJson(answer);
  // An answer that is a list or a bare value counts as none, whereas a record with missing fields
  // is accepted and filled up. A failure of writeForProfile is not caught here and reaches the
  // caller.
  return isRecord(fields) ? toStructuredFields(fields) : null;
}

/** The fields of a profile of which nothing is known. */
export function emptyStructuredFields(): StructuredFields {
  // An empty record takes the same way as a model's answer, so a field added there appears here
  // too.
  return toStructuredFields({});
}

/** In the order in which exports list them. */
function toStructuredFields(given: JsonRecord): StructuredFields {
  // A model may leave out a whole group or send a text in its place; recordOf lets the fields
  // below be read all the same.
  const tools = recordOf(given.tools_and_workflows);
  const style = recordOf(given.communication_style);
  const patterns = recordOf(given.working_patterns);
  const text = (value: unknown) => textOf(value).trim();
  // Blank items go before the cut, so they use up no place: "vim", "" and "git" with a limit of 2
  // keep both names, while cutting first would lose "git".
  const list = (value: unknown, maxItems: number) =>
    listOf(value)
      .map((item) => wordsOf(item).trim())
      .filter(Boolean)
      .slice(0, maxItems);
  return {
    tools_and_workflows: {
      preferred_ai_models: list(tools.preferred_ai_models, 5),
      development_tools: list(tools.development_tools, 5),
      custom_tools: list(tools.custom_tools, 5),
      notes: text(tools.notes),
    },
    communication_style: {
      tone: text(style.tone),
      characteristics: list(style.characteristics, 4),
    },
    working_patterns: {
      approach: text(patterns.approach),
      decision_making: text(patterns.decision_making),
      collaboration_style: text(patterns.collaboration_style),
      problem_solving: text(patterns.problem_solving),
      notes: text(patterns.notes),
    },
    domain_expertise: list(given.domain_expertise, 6),
    values_and_priorities: list(given.values_and_priorities, 5),
    primary_focus: text(given.primary_focus),
  };
}
