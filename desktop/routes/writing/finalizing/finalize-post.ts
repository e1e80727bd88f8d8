/*
 * Finalizes a blog post: it cleans the draft, has two model calls write the meta description and
 * the summary with questions, and assembles and normalizes the result. The calls run side by side
 * and report failure as a value, so each can fail alone. Where one has failed, the piece's earlier
 * output fills in. The result also carries structured data, a report of what was done and a note
 * on what is missing.
 */
import { countOf } from '#shared/texts/count-of.js';
import { cutText } from '#shared/texts/cut-text.js';
import { localDay } from '#shared/values/local-day.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { findHeadline } from '#shared/writing/draft-title.js';
import type { WritingPiece } from '#shared/writing/writing.js';
import type { FinalizeOutput } from '#shared/writing/writing-steps.js';
import { askWritingModel, readJsonObject } from '../ask-model.js';
import { normalizePunctuation, summarizePunctuationChanges } from '../draft-text/normalize-punctuation.js';
import type { WritingContext } from '../writing-context.js';
import { assembleFinalDraft } from './assemble-final-draft.js';
import { cleanBody } from './clean-body.js';
import {
  composeComponentsRequest,
  composeMetaRequest,
  FINALIZE_COMPONENTS_SYSTEM_PROMPT,
  FINALIZE_META_SYSTEM_PROMPT,
} from './finalize-prompts.js';
import { readBullets, readFaqs, readMetaDescription } from './read-components.js';

const MAX_HEADLINE_LENGTH = 200;

/**
 * Finds the author's own summary by its heading, be it a Markdown or HTML heading below the title
 * level or a bold line. The apostrophe may be straight, curly or absent.
 */
const OWN_SUMMARY =
  /^(?:#{2,6}(?=[^\S\n])|\*\*|<h[2-6]\b[^<>]*>|<p>\s*<strong>)\s*(?:Here['’]?s\s+)?what\s+you['’]?ll\s+learn/im;
/**
 * Only headings of the second and third level count, so a mention of FAQs in running text does not
 * keep the questions from being added.
 */
const OWN_QUESTIONS = /(?:^#{2,3}[^\S\n]+|<h[23]\b[^<>]*>\s*)(?:Frequently\s+Asked\s+Questions|FAQs?)\b/im;

/** Writes what belongs around a blog post. The text itself stays the author's, and a failing model costs extras only. */
export async function finalizePost(context: WritingContext, piece: WritingPiece): Promise<FinalizeOutput> {
  // Cleaning comes first, so that the models and the two tests below see the text without the
  // blocks of an earlier run. Otherwise an earlier summary could pass for the author's own.
  const body = cleanBody(piece);
  const [meta, components] = await Promise.all([
    callJsonChat(context, FINALIZE_META_SYSTEM_PROMPT, composeMetaRequest(piece, body)),
    callJsonChat(context, FINALIZE_COMPONENTS_SYSTEM_PROMPT, composeComponentsRequest(piece, body)),
  ]);
  // What could not be written anew stays as an earlier run has written it.
  const earlier: JsonRecord = { ...piece.finalizeOutput };
  // The fallback swaps whole answers, not single fields: the earlier output is read only when this
  // call has given no readable object. Both have the same field names, so one reader serves for
  // either.
  const metaDescription = readMetaDescription(meta.answer ?? earlier);
  // One of each is enough, and the author's own goes first.
  const bulletSummary = OWN_SUMMARY.test(body) ? [] : readBullets(components.answer ?? earlier);
  // Follows the rule for the summary: questions by the author leave this list empty, and with it
  // faqSchema null.
  const faqs = OWN_QUESTIONS.test(body) ? [] : readFaqs(components.answer ?? earlier);
  // Normalizing runs on the assembled text, so the added blocks are covered along with the body.
  const { text: finalDraft, changes } = normalizePunctuation(assembleFinalDraft(body, bulletSummary, faqs));
  // The heading in the finished draft goes before the title stored with the piece, so the
  // structured data names what readers see.
  const headline = cutText(
    (findHeadline(finalDraft)?.title || piece.title || 'Untitled').trim(),
    MAX_HEADLINE_LENGTH,
  );
  const punctuation = summarizePunctuationChanges(changes);
  // Reused blocks are not reported as new. If the call fails and three earlier bullets are kept,
  // the count here is 0 and the report leaves them out.
  const [bulletCount, pairCount] = components.answer ? [bulletSummary.length, faqs.length] : [0, 0];
  const done = [
    'Finalized: stripped AB-XX scaffolding labels',
    ...(meta.answer && metaDescription ? ['generated meta description'] : []),
    ...(bulletCount > 0 ? [`extracted ${countOf(bulletCount, 'bullet takeaway')}`] : []),
    ...(pairCount > 0 ? [`generated ${countOf(pairCount, 'FAQ pair')} for AEO/snippet eligibility`] : []),
    'Article + FAQPage JSON-LD schemas synthesized',
    ...(punctuation ? [`Punctuation normalized (${punctuation})`] : []),
  ];
  return {
    assessment: `${done.join('. ')}.`,
    note: describeMissing(meta.failure, components.failure),
    metaDescription,
    finalDraft,
    bulletSummary,
    faqs,
    schema: {
      '@context': 'https://schema.org',
      '@type': 'Article',
      headline,
      description: metaDescription || headline,
      datePublished: localDay(Date.now()),
    },
    faqSchema: faqs.length > 0 ? buildFaqSchema(faqs) : null,
    finalDraftFallback: false,
    inputDraft: piece.draft,
    finalizedAt: new Date().toISOString(),
    model: null,
  };
}

/** Never rejects: one call that fails must not cost what the other has written. */
async function callJsonChat(
  context: WritingContext,
  system: string,
  user: string,
): Promise<{ answer?: JsonRecord; failure?: string }> {
  // Both a rejected call and an unreadable answer become a failure text. finalizePost awaits the
  // two calls with Promise.all, which would reject as a whole if one of them did.
  try {
    const question = { system, user, feature: 'content-writing-finalize', json: {} } as const;
    const { text } = await askWritingModel(context, question);
    const answer = readJsonObject(text);
    if (answer) return { answer };
    context.debugLog('[writing studio] unreadable answer to finalize with');
    return { failure: 'The model gave no usable answer. Run Finalize again.' };
  } catch (error) {
    context.debugLog('[writing studio] no answer to finalize with', error);
    return { failure: errorMessage(error) };
  }
}

function describeMissing(metaFailure?: string, componentsFailure?: string): string | null {
  // Summary and questions come from one call, so its failure leaves both unwritten.
  const missing = [
    ...(metaFailure ? ['meta description'] : []),
    ...(componentsFailure ? ['summary', 'FAQ'] : []),
  ];
  if (missing.length === 0) return null;
  // When both calls fail for the same reason, such as a lost connection, the set makes the note
  // give it once.
  const reasons = new Set([metaFailure, componentsFailure].filter(Boolean));
  return `Not written: ${missing.join(', ')}. What an earlier run wrote stays. ${[...reasons].join(' ')}`;
}

function buildFaqSchema(faqs: FinalizeOutput['faqs']) {
  return {
    '@context': 'https://schema.org',
    '@type': 'FAQPage',
    mainEntity: faqs.map(({ question, answer }) => ({
      '@type': 'Question',
      name: question,
      acceptedAnswer: { '@type': 'Answer', text: answer },
    })),
  };
}
