/*
 * Asks a chat model for a summary and tags of a document in one call and takes the two parts out
 * of its plain text answer. The prompt prescribes the headings `SUMMARY:` and `TAGS:`, and
 * `readAnswer` looks for exactly these, so they must be changed together. Failures are logged and
 * end in an empty analysis, so a caller need not catch them.
 */
import { shortenText } from '#shared/texts/cut-text.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { askChatModel, type ChatClient } from '../openai-chat.js';

type AnalyzedDocument = {
  sourceName: string;
  documentType?: string;
  contentNature?: string;
  documentSummary?: string;
};

export type DocumentAnalysis = { summary: string; tags: string[] };

/**
 * Limits what is sent to the model; the document itself is not changed.
 */
const MAX_LENGTH = 100_000;

const SYSTEM_TEXT =
  'You are an expert document analyst. You write insightful summaries and thematic tags that help to find the document again later.';

/** A summary and tags by a model; nothing of both without one, or when it fails. */
export async function analyzeDocument(
  client: ChatClient | null | undefined,
  document: AnalyzedDocument,
  text: string,
): Promise<DocumentAnalysis> {
  if (!client) return { summary: '', tags: [] };
  try {
    const prompt = createPrompt(document, text);
    const answer = await askChatModel(client, {
      system: SYSTEM_TEXT,
      prompt,
      maxTokens: 2000,
      temperature: 0.3,
    });
    return readAnswer(answer);
  } catch (error) {
    console.error('[LayeredIngestion] The analysis failed:', errorMessage(error));
    return { summary: '', tags: [] };
  }
}

function createPrompt(document: AnalyzedDocument, text: string): string {
  // An empty nature or summary is replaced like a missing one.
  const { sourceName, documentType, contentNature, documentSummary } = document;
  const content = shortenText(text, MAX_LENGTH, '... [truncated for analysis]');
  return `Write a summary of this document in 2-3 paragraphs, and 5-8 tags for its themes, separated by commas.

Name: ${sourceName}
Type: ${documentType ?? 'unknown'}
Content Nature: ${contentNature || 'unspecified'}
User Summary: ${documentSummary || 'N/A'}

"""
${content}
"""

Answer in this form:
SUMMARY:
[the summary]

TAGS:
[the tags]`;
}

function readAnswer(answer: string): DocumentAnalysis {
  // Ends at the first `TAGS:` or, without one, at the end of the answer. A missing heading gives
  // an empty summary instead of an error.
  const [, summary = ''] = /SUMMARY:([\s\S]*?)(?:TAGS:|$)/.exec(answer) ?? [];
  // The white space after the heading may include the line break that the prompt asks for: `TAGS:`
  // followed by a line `sea, Wind` gives `sea` and `Wind`, with their case kept.
  const [, tags = ''] = /TAGS:\s*(.*)$/.exec(answer) ?? [];
  return {
    summary: summary.trim(),
    tags: tags
      .split(',')
      .map((tag) => tag.trim())
      .filter(Boolean),
  };
}
