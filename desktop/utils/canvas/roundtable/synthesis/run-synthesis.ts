import type { RoundtablePlace, RoundtableResult, SynthesisToolCall } from '#shared/graph/roundtable-run.js';
import type { ModelProvider } from '#shared/models/catalog.js';
import type { ChatReader } from '../../../models/chat/ask-chat-route.js';
import { NO_TEXT_NOTICE } from '../../../models/chat/no-text-notice.js';
import { callDirectProvider, callLumoraStream } from './synthesis-calls.js';
import { writeNeutralPrompt, writePerspectivePrompt, writeSummaryPrompt } from './synthesis-prompts.js';

const SUMMARY_TIMEOUT_MS = 60_000;
const SYNTH_TIMEOUT_MS = 120_000;

const SUMMARY_HEADING = '## Roundtable Synthesis\n\n';
const PERSPECTIVE_HEADING = '\n\n---\n\n## Lumora Perspective\n\n';

type SynthesisOptions = ChatReader & {
  mode: 'lumora' | 'neutral';
  message: string;
  results: RoundtableResult[];
  depth: string;
  /** Stands above every text. */
  header: string;
  orchestratorProvider: ModelProvider;
  place: RoundtablePlace;
};

export type SynthesisOutcome =
  | {
      ok: true;
      text: string;
      /** Of the text what a model has said. */
      spoken: string;
      synthesisToolCalls: SynthesisToolCall[];
      /** Why there is only a summary of the answers, without Lumora's view of them. */
      error?: string;
    }
  | { ok: false; error: string };

/** Brings the answers of a roundtable together. Never rejects. */
export async function runSynthesis(options: SynthesisOptions): Promise<SynthesisOutcome> {
  // A model would make up answers to bring together.
  if (options.results.length === 0) return { ok: false, error: 'no model took part' };
  if (options.results.every(({ text, error }) => error && !text)) {
    return { ok: false, error: 'no model has answered' };
  }
  if (options.signal?.aborted) return { ok: false, error: 'stopped' };
  return options.mode === 'lumora' ? synthesizeAsLumora(options) : synthesizeNeutrally(options);
}

/**
 * First what the models said, then what Lumora thinks of it. She sees only the summary: all answers together with all
 * that she knows of the user would be too much for one call.
 */
async function synthesizeAsLumora(options: SynthesisOptions): Promise<SynthesisOutcome> {
  const { message, results, depth, header, orchestratorProvider, place, signal, onText } = options;
  const summary = await callDirectProvider(orchestratorProvider, {
    ...writeSummaryPrompt(message, results),
    place,
    timeoutMs: SUMMARY_TIMEOUT_MS,
    signal,
    onText: below(SUMMARY_HEADING, onText),
  });
  // Lumora would take a view of answers that she has not seen.
  const isMissing = !summary.ok || summary.text === NO_TEXT_NOTICE;
  if (isMissing) return { ok: false, error: `summary failed: ${summary.error || 'unknown'}` };

  const perspective = await callLumoraStream({
    ...writePerspectivePrompt(message, summary.text, depth),
    place,
    timeoutMs: SYNTH_TIMEOUT_MS,
    signal,
    onText: below(PERSPECTIVE_HEADING, onText),
  });
  const spoken = SUMMARY_HEADING + summary.text;
  const addView = (view: string) => spoken + PERSPECTIVE_HEADING + view;
  if (!perspective.ok) {
    const error = perspective.error || 'unknown';
    const notice = `⚠️ *Lumora perspective generation failed (${error}). The structural summary above is the genuine output; the identity-lens take could not be produced this time. Use "Regenerate synthesis" to try again.*`;
    return { ok: true, error, text: `${header}\n\n${addView(notice)}`, spoken, synthesisToolCalls: [] };
  }
  const text = addView(perspective.text);
  const synthesisToolCalls = perspective.toolCalls ?? [];
  return { ok: true, text: `${header}\n\n${text}`, spoken: text, synthesisToolCalls };
}

/** Puts a heading before the first words. */
function below(heading: string, tell: ChatReader['onText']): ChatReader['onText'] {
  let start = heading;
  return (
    tell &&
    ((text) => {
      tell(start + text);
      start = '';
    })
  );
}

async function synthesizeNeutrally(options: SynthesisOptions): Promise<SynthesisOutcome> {
  const { message, results, depth, header, orchestratorProvider, place, signal, onText } = options;
  const synthesis = await callDirectProvider(orchestratorProvider, {
    ...writeNeutralPrompt(message, results, depth),
    place,
    timeoutMs: SYNTH_TIMEOUT_MS,
    signal,
    onText,
  });
  const isMissing = !synthesis.ok || synthesis.text === NO_TEXT_NOTICE;
  if (isMissing) return { ok: false, error: synthesis.error || 'empty synthesis' };
  const spoken = synthesis.text.trim();
  return { ok: true, text: `${header}\n\n${spoken}`, spoken, synthesisToolCalls: [] };
}
