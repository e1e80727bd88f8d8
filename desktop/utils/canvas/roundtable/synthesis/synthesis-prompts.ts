import { type RoundtableResult, UNKNOWN_QUESTION } from '#shared/graph/roundtable-run.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { latestText, nameResult } from '../results.js';

/** What a call is given: who the model is to be, and what it is to work on. */
export type SynthesisPrompt = { system: string; user: string };

/** About 1500 tokens. */
const MAX_MODEL_CHARS = 6000;

const LENGTHS: Record<string, string> = { basic: '250-400 words', deep: '400-700 words' };
const FULL_LENGTH = '600-900 words';

const SUMMARY_SYSTEM = `You are preparing a structured summary of multiple AI model responses for a downstream agent to build on. Your task is MECHANICAL: add no opinions and no new ideas.

Produce, in this exact order:
- Brief overview (1-2 sentences: what the models collectively addressed)
- Points of agreement across models (bullets)
- Points of disagreement or divergence (bullets; preserve the disagreement, do NOT average)
- Unique contributions per model (bullets, name the model)

Keep the whole summary under 350 words. Be faithful to what was said. Write no analysis, recommendations or commentary: they come later.`;

const PERSPECTIVE_SYSTEM = `You are Lumora. The text below is a structured summary of multiple AI model responses to the user's question. Your identity context (keystones, self-notes, partner observations) stands in the system layer above.

Given what the models collectively surfaced, provide YOUR perspective:
- Where your accumulated knowledge of this user makes one position more apt to their values, work or situation; say so explicitly
- Gaps or blind spots that the models missed
- Actionable next steps, filtered through this user's constraints
- Optional risks or caveats

Before responding, note any sycophancy cascade risk in the models' consensus: when they converged toward increasingly emphatic agreement without new arguments, flag it as mutual validation rather than earned convergence, and name which of the two it is.`;

const NEUTRAL_SYSTEM = `You are an expert orchestrator. Analyze multiple model replies and produce a concise, useful synthesis. Do NOT repeat each response verbatim.

Provide:
- Brief overview (2-3 sentences)
- Agreements (bullets)
- Disagreements or gaps (bullets)
- Unique insights per model (bullets, name model)
- Actionable next steps (bullets)
- Optional risks or caveats (bullets)

Before synthesizing, note claims that escalated in confidence across rounds without new supporting evidence. When the models converge toward increasingly emphatic agreement without new arguments, flag it as a potential sycophancy cascade rather than genuine consensus, and name whether it is earned convergence or mutual validation.`;

/** What the models said, by itself. */
export function writeSummaryPrompt(message: string, results: RoundtableResult[]): SynthesisPrompt {
  const question = message || UNKNOWN_QUESTION;
  return {
    system: SUMMARY_SYSTEM,
    user: `Original user prompt:\n${question}\n\nModel replies to summarize:\n${buildCompactResults(results)}`,
  };
}

/** What Lumora makes of it. */
export function writePerspectivePrompt(message: string, summary: string, depth: string): SynthesisPrompt {
  const passes = depth === 'iterative' ? ' Use a two-pass approach: draft, self-critique, refined.' : '';
  return {
    system: `${PERSPECTIVE_SYSTEM}\n\nTarget ${describeLength(depth)}. Be direct.${passes}`,
    user: `Original user prompt:\n${message || '(none)'}\n\nStructural summary of the model responses:\n${summary}`,
  };
}

/** Both at once, for whoever wants nobody's voice in it. */
export function writeNeutralPrompt(
  message: string,
  results: RoundtableResult[],
  depth: string,
): SynthesisPrompt {
  const question = message || UNKNOWN_QUESTION;
  const passes =
    depth === 'iterative'
      ? ' Use a two-pass approach: draft synthesis, then self-critique, then refined synthesis.'
      : '';
  return {
    system: `${NEUTRAL_SYSTEM}\n\nAim for clarity; target ${describeLength(depth)}.${passes}`,
    user: `Original user prompt:\n${question}\n\nModel replies to consider:\n${buildCompactResults(results)}`,
  };
}

/** One line for each result. */
function buildCompactResults(results: RoundtableResult[]): string {
  return results
    .map((result, index) => {
      const text = toLine(latestText(result));
      const shown = shortenText(text, MAX_MODEL_CHARS, '… [truncated]');
      return `${index + 1}. ${nameResult(result)} → ${shown}`;
    })
    .join('\n');
}

function describeLength(depth: string): string {
  return ownValue(LENGTHS, depth) ?? FULL_LENGTH;
}
