/*
 * Builds the system and user prompts for the tone analysis from a writing type and the samples
 * already chosen. The texts go in unchanged, so any limit on their length must have been applied
 * by the caller.
 */
import type { WritingType } from '#shared/writing/writing.js';

const SYSTEM_PROMPT =
  'Output exactly one JSON object matching the requested schema. No prose, no code fences, no comments.';

/**
 * This is a description for the model and not valid JSON itself: the bars separate the permitted
 * values. `formatToneProfile` reads these same keys, and one renamed only here would silently
 * vanish from its output.
 */
const SCHEMA = `{
  "summary": "two or three sentences that describe the voice",
  "formality": "conversational" | "professional" | "technical" | "academic",
  "person": "first" | "second" | "third" | "mixed",
  "tone_descriptors": ["three to six adjectives"],
  "sentence_style": { "avg_length": "short" | "medium" | "long", "complexity": "simple" | "moderate" | "complex", "patterns": ["two to four structural observations"] },
  "vocabulary": { "jargon_level": "low" | "medium" | "high", "common_phrases": ["phrases found across several samples"], "avoided_patterns": ["patterns that are conspicuously absent"] },
  "structural_patterns": { "intro_style": "how pieces begin", "transition_style": "how sections connect", "closing_style": "how pieces end" },
  "notable_characteristics": ["two to four observations that an imitator would have to capture"]
}`;

export function composeTonePrompt(writingType: WritingType, samples: string[]) {
  // The type is put into words, "press_release" as "press release". Samples are numbered from 1
  // and kept apart by rules, so that the model can tell where one text ends.
  const user = [
    `Analyze the ${writingType.replaceAll('_', ' ')} samples below and write a structured voice and tone profile of their single author.`,
    "The profile will be the binding voice anchor of an AI that drafts new pieces in this author's voice.",
    '',
    'Output ONLY a single JSON object — no preamble, no commentary, no code fences. Schema:',
    SCHEMA,
    '',
    'Samples:',
    samples.map((sample, index) => `Sample ${index + 1}:\n${sample}`).join('\n\n---\n\n'),
  ].join('\n');
  return { system: SYSTEM_PROMPT, user };
}
