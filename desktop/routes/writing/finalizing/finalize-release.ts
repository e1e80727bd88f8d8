/*
 * Finalizes a press release without a model call: it cleans the draft, appends a tail in the
 * draft's own format, normalizes the punctuation and builds the structured data from the finished
 * text. The profile may be null, which the report then says.
 */
import type { PressProfile, WritingPiece } from '#shared/writing/writing.js';
import type { FinalizeOutput } from '#shared/writing/writing-steps.js';
import { detectDraftFormat } from '../draft-text/draft-format.js';
import { normalizePunctuation, summarizePunctuationChanges } from '../draft-text/normalize-punctuation.js';
import { buildPressReleaseSchema } from '../press-release/schema.js';
import { buildPressReleaseTail } from '../press-release/tail.js';
import { cleanBody } from './clean-body.js';

/** Ends the release with the organisation, its contact and the end mark. No model has a part in it. */
export function finalizeRelease(piece: WritingPiece, pressProfile: PressProfile | null): FinalizeOutput {
  // Trailing space goes, so that a Markdown tail follows after exactly one empty line.
  const body = cleanBody(piece, pressProfile).trimEnd();
  // Detected before the tail is added, because the tail has to be written in the format of the
  // body.
  const format = detectDraftFormat(body);
  const tail = buildPressReleaseTail(pressProfile, format);
  const { text: finalDraft, changes } = normalizePunctuation(
    format === 'html' ? body + tail : `${body}\n\n${tail}\n`,
  );
  // Has to follow the normalizing, as it reads the final draft.
  const schema = buildPressReleaseSchema(piece, finalDraft, pressProfile);
  const punctuation = summarizePunctuationChanges(changes);
  const assessment = [
    ...describeTail(pressProfile, schema !== null),
    `(Tail emitted as ${format} to match body format.)`,
    ...(punctuation ? [`Punctuation normalized (${punctuation}).`] : []),
  ].join(' ');
  return {
    finalDraft,
    assessment,
    metaDescription: '',
    bulletSummary: [],
    faqs: [],
    schema,
    faqSchema: null,
    model: null,
    inputDraft: piece.draft,
    ranAt: new Date().toISOString(),
  };
}

/**
 * A profile alone does not guarantee a schema, so the caller passes in whether one was built, and
 * the sentence about it appears only then.
 */
function describeTail(pressProfile: PressProfile | null, hasSchema: boolean): string[] {
  if (!pressProfile) {
    return [
      'Press release finalized — body cleaned, ### terminator added. No Press Profile attached, so no About/Media Contact appended and no JSON-LD schema generated. Attach a Press Profile and re-finalize to include them.',
    ];
  }
  const { label, organization } = pressProfile;
  return [
    `Press release finalized — body cleaned, "About ${organization.name || 'the Company'}" boilerplate and Media Contact block appended from the "${label}" Press Profile, ### terminator added.`,
    ...(hasSchema ? ['NewsArticle JSON-LD schema generated for AEO.'] : []),
  ];
}
