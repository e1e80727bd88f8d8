/*
 * Turns the index entry of an ingested document into the text that an agent reads: short for a
 * list, longer for a single document, or one part of it. Nothing here reads a file, so the
 * document's own text has to be added by the caller. The schema of the entries puts an empty
 * string or list where a value is missing, and the functions here put words in place of empty
 * summaries and tags.
 */
import { cutText } from '#shared/texts/cut-text.js';
import type { IngestedDocument } from './document-library.js';
import { formatDate } from './format-date.js';

/**
 * Applies to the summaries in a list only; `describeOverview` and `describeAnalysis` give them
 * whole.
 */
const PREVIEW_LENGTH = 200;

/** The document as one of a list. */
export function describeDocument(document: IngestedDocument): string {
  const { sourceName, documentType, contentNature, originalTimestamp, ingestedAt } = document;
  const { wordCount, characterCount, userTags, aiGeneratedTags, userSummary, aiSummary } = document;
  return [
    `--- Document: ${sourceName} ---`,
    `📝 Type: ${documentType} | 🎭 Nature: ${contentNature}`,
    `📅 Written: ${formatDate(originalTimestamp)} | 💾 Ingested: ${formatDate(ingestedAt)}`,
    `📊 Word Count: ${wordCount} | 🔤 Characters: ${characterCount}`,
    `🏷️ User Tags: ${listOrNone(userTags)}`,
    `🤖 AI Tags: ${listOrNone(aiGeneratedTags)}`,
    `📝 User Summary: ${preview(userSummary) ?? 'No user summary'}`,
    `🧠 AI Analysis: ${preview(aiSummary) ?? 'No AI analysis'}`,
  ].join('\n');
}

/** All but the document's own text. */
export function describeOverview(document: IngestedDocument): string {
  const { userSummary, aiSummary } = document;
  const lines = [
    `# Document Content: ${document.sourceName}`,
    '',
    '**📊 Document Metadata:**',
    `- Type: ${document.documentType} | Nature: ${document.contentNature}`,
    `- Written: ${formatDate(document.originalTimestamp)}`,
    `- Word Count: ${document.wordCount} | Characters: ${document.characterCount}`,
    `- User Tags: ${listOrNone(document.userTags)}`,
    `- AI Tags: ${listOrNone(document.aiGeneratedTags)}`,
    '',
  ];
  if (userSummary) lines.push('## 📝 User Summary', userSummary, '');
  if (aiSummary) lines.push('## 🧠 AI Literary Analysis', aiSummary, '');
  // The last line is empty, so the joined text ends in one line break and this adds a second. What
  // `describeFullText` returns can thus be appended directly and still begins after a blank line.
  return `${lines.join('\n')}\n`;
}

export function describeAnalysis({ sourceName, aiSummary, aiGeneratedTags }: IngestedDocument): string {
  // Themes only ever follow an analysis: a document with tags but no analysis gets just the
  // sentence that there is none.
  const themes =
    aiGeneratedTags.length > 0 ? `\n\n**AI-Generated Themes:** ${aiGeneratedTags.join(', ')}` : '';
  const analysis = aiSummary ? aiSummary + themes : 'No AI analysis available for this document.';
  return `# AI Literary Analysis: ${sourceName}\n\n${analysis}`;
}

export function describeMetadata(document: IngestedDocument): string {
  return [
    `# Document Metadata: ${document.sourceName}`,
    '',
    `**Document Type:** ${document.documentType}`,
    `**Content Nature:** ${document.contentNature}`,
    `**Written:** ${formatDate(document.originalTimestamp)}`,
    `**Ingested:** ${formatDate(document.ingestedAt)}`,
    `**Word Count:** ${document.wordCount}`,
    `**Character Count:** ${document.characterCount}`,
    `**User Tags:** ${listOrNone(document.userTags)}`,
    `**AI Tags:** ${listOrNone(document.aiGeneratedTags)}`,
    `**File:** ${document.safeFilename}.json`,
  ].join('\n');
}

export function listOrNone(texts: string[]): string {
  // An empty list joins to an empty string, which `||` replaces, while `??` would let it through.
  return texts.join(', ') || 'None';
}

function preview(text: string): string | undefined {
  // Undefined, not an empty string, makes the `??` in `describeDocument` choose its own words for
  // a missing summary.
  return text ? `${cutText(text, PREVIEW_LENGTH)}...` : undefined;
}
