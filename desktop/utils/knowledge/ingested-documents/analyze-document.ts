/*
 * Asks a model for a summary and tags of one document and turns its plain-text answer into fields.
 * The prompt fixes two headings, and the reader looks for exactly these, so the two must change
 * together. Failures of the call and answers that broke off reach the caller as errors.
 */
import { PROVIDERS } from '#shared/models/catalog.js';
import { cutText } from '#shared/texts/cut-text.js';
import type { WriteText } from '../../models/model-policy/write-text.js';

type AnalyzedDocument = {
  sourceName: string;
  documentType?: string;
  contentNature?: string;
  documentSummary?: string;
  text: string;
};

export type DocumentAnalysis = { summary: string; tags: string[] };

/**
 * Limits only what the model gets to read, in characters.
 */
const MAX_ANALYZED_LENGTH = 50_000;
/** The document stays without an analysis then. */
const TIME_LIMIT_MS = 120_000;

const SYSTEM_TEXT =
  'You are an expert document analyst who writes insightful summaries and thematic tags. Focus on the key themes, insights and memorable points that will help to find and understand the document later.';

export async function analyzeDocument(
  document: AnalyzedDocument,
  writeText: WriteText,
): Promise<DocumentAnalysis> {
  const { text, isTruncated } = await writeText({
    model: PROVIDERS.openai.presets.budget,
    system: SYSTEM_TEXT,
    prompt: createPrompt(document),
    maxTokens: 2000,
    temperature: 0.3,
    feature: 'document-ingestion-analysis',
    route: '/api/ingest/document',
    timeoutMs: TIME_LIMIT_MS,
  });
  // The tags come last in the requested format, so an answer that broke off would most likely lack
  // them or end within one.
  if (isTruncated) throw new Error('The answer was too long and broke off');
  return readAnswer(text);
}

function createPrompt({ sourceName, documentType, contentNature, documentSummary, text }: AnalyzedDocument) {
  return `Analyze this document. Write a comprehensive summary of two to three paragraphs, and a comma-separated list of five to eight relevant tags or themes.

Document Details:
- Name: "${sourceName}"
- Type: "${documentType ?? ''}"
- Content Nature: "${contentNature ?? ''}"
- User Summary: "${documentSummary || 'N/A'}"

Document Content:
"""
${cutText(text, MAX_ANALYZED_LENGTH)}
"""

Answer in exactly this format:
SUMMARY:
[the summary]

TAGS:
[the tags, separated by commas]`;
}

/** Some models print the two words in bold. */
function readAnswer(answer: string): DocumentAnalysis {
  // The summary runs up to the next heading or the end. From "**SUMMARY:** Bees dance. **TAGS:**
  // bees, dance" it takes "Bees dance." without the asterisks. A missing heading gives an empty
  // string rather than an error.
  const [, summary = ''] = /SUMMARY:\**\s*([\s\S]*?)(?:\**TAGS:|$)/.exec(answer) ?? [];
  const [, tags = ''] = /TAGS:\**\s*(.*)$/.exec(answer) ?? [];
  return { summary: summary.trim(), tags: splitTags(tags) };
}

/**
 * Empty pieces are dropped, so "bees, , honey," gives "bees" and "honey".
 */
export function splitTags(text: string): string[] {
  return text
    .split(',')
    .map((tag) => tag.trim())
    .filter(Boolean);
}
