/*
 * Registers the tools with which agents list ingested documents and read one of them, whole or by
 * section. Each call asks the library for the index again, so documents ingested meanwhile are
 * found without a restart. From there a document is looked up by name, its entry goes through the
 * describing functions, and its text is loaded from a second file only where the answer needs it.
 * A missing index, an unknown name or an unreadable text is answered in words instead of failing
 * the call.
 */
import { z } from 'zod';
import { createDocumentLibrary, type IngestedDocument, type LibraryPlaces } from './document-library.js';
import {
  describeAnalysis,
  describeDocument,
  describeMetadata,
  describeOverview,
  listOrNone,
} from './document-texts.js';
import { findPassages } from './find-passages.js';
import type { AddTool } from './tool-registrar.js';

const sourceNameInput = z.string().describe("The exact source name of the document (e.g., 'MyStory.md')");

export function addDocumentTools(addTool: AddTool, places: LibraryPlaces): void {
  const library = createDocumentLibrary(places);

  addTool(
    'list-ingested-documents',
    'Lists all ingested documents with their rich metadata, user summaries, and AI literary analysis from the layered document system.',
    {
      maxResults: z.number().min(1).max(100).default(20).describe('Maximum number of documents to list'),
      documentType: z
        .string()
        .optional()
        .describe("Optional filter by document type (e.g., 'short_story', 'essay', 'notes')"),
      contentNature: z
        .string()
        .optional()
        .describe("Optional filter by content nature (e.g., 'fictional', 'factual', 'personal')"),
    },
    async ({ maxResults, documentType, contentNature }) => {
      const documents = await library.listDocuments();
      // Undefined means that there is no index at all. An index without documents, or one whose
      // documents are all held back, gives an empty list and goes on to "Found 0".
      if (!documents) {
        return "No ingested documents found. The layered document system hasn't been used yet, or documents may be in the legacy format.";
      }
      // Both filters have to match exactly, including case. A filter that is left out or empty
      // lets every document pass.
      const found = documents.filter(
        (document) =>
          (!documentType || document.documentType === documentType) &&
          (!contentNature || document.contentNature === contentNature),
      );
      // The newest, which stand last.
      const shown = found.slice(-maxResults);
      // The first number counts all matches, the second those listed. With 35 matches and
      // `maxResults` 20, the entries 16 to 35 follow, in the order of the index. The minimum of 1
      // in the schema matters here, since `slice(-0)` would return everything.
      const heading = `Found ${found.length} layered ingested documents. Showing top ${shown.length}:`;
      return [heading, ...shown.map(describeDocument)].join('\n\n');
    },
  );

  addTool(
    'get-document-chunks',
    'Retrieves structured content for a specific ingested document: user summary, AI literary analysis, and complete document text from the layered system.',
    {
      sourceName: sourceNameInput,
      includeFullText: z
        .boolean()
        .default(true)
        .describe('Whether to include the complete document text (default: true)'),
      contentQuery: z.string().optional().describe('Optional keyword to search within the document content'),
    },
    async ({ sourceName, includeFullText, contentQuery }) => {
      const documents = await library.listDocuments();
      if (!documents) {
        return `Document "${sourceName}" not found. The layered document system hasn't been used yet, or this document may be in the legacy format.`;
      }
      const document = findDocument(documents, sourceName);
      if (!document) {
        // The names come from the filtered list, so a document that the audience filter holds back
        // looks just like one that does not exist.
        return `Document "${sourceName}" not found in the layered document index. Available documents: ${listNames(documents)}`;
      }
      const overview = describeOverview(document);
      // Without the full text its file is not opened, and `contentQuery` has no effect.
      return includeFullText ? overview + (await describeFullText(document, contentQuery)) : overview;
    },
  );

  addTool(
    'get-specific-chunk-content',
    "Retrieves a specific section from a layered document: 'user-summary', 'ai-analysis', or 'full-text'. Use this for focused access to document parts.",
    {
      sourceName: sourceNameInput,
      section: z
        .enum(['user-summary', 'ai-analysis', 'full-text', 'metadata'])
        .default('full-text')
        .describe(
          "Which section to retrieve: 'user-summary' (user's notes), 'ai-analysis' (AI literary analysis), 'full-text' (complete document), or 'metadata' (document info)",
        ),
    },
    async ({ sourceName, section }) => {
      const documents = await library.listDocuments();
      if (!documents) {
        return `Document "${sourceName}" not found. The layered document system hasn't been used yet.`;
      }
      const document = findDocument(documents, sourceName);
      if (!document) {
        return `Document "${sourceName}" not found. Available documents: ${listNames(documents)}`;
      }
      if (section === 'user-summary') {
        const summary = document.userSummary || 'No user summary available for this document.';
        return `# User Summary: ${document.sourceName}\n\n${summary}`;
      }
      if (section === 'ai-analysis') return describeAnalysis(document);
      if (section === 'metadata') return describeMetadata(document);
      const { text, problem } = await loadFullText(document);
      // A problem takes precedence over the text, which is empty in that case. The parentheses are
      // required, because the language forbids mixing `??` and `||` without them.
      return `# Full Document: ${document.sourceName}\n\n${problem ?? (text || 'No full text content available.')}`;
    },
  );

  async function describeFullText(document: IngestedDocument, query?: string): Promise<string> {
    const { text, problem } = await loadFullText(document);
    if (problem) return `⚠️ ${problem}\n`;
    const heading = '## 📄 Complete Document Content\n';
    // An empty query must not reach the search: its pattern would match at every position of the
    // text.
    if (!query || !text) return `${heading}\n${text}\n`;
    const passages = findPassages(text, query);
    // Without a match the whole text is still given, so that the agent need not ask a second time.
    if (passages.length === 0) return `${heading}*(No matches found for query: "${query}")*\n\n${text}\n`;
    // In a short text the surroundings of one match can cover everything. With 500 characters and
    // a match of 5 at 250, the span runs from 0 to 555, past the end, so the only passage is the
    // text itself and the hint would be pointless.
    const hint = passages[0] === text ? '' : '. Without contentQuery, the whole text comes in parts';
    return `${heading}*(Matches query: "${query}"${hint})*\n\n${passages.join('\n\n')}\n`;
  }

  /** A text that cannot be read leaves the agent everything else that is known of the document. */
  async function loadFullText(document: IngestedDocument): Promise<{ text: string; problem?: string }> {
    // The `await` inside this block matters: returning the promise itself would let a rejection
    // escape the `catch`. A missing file does not throw but comes back as undefined, hence its own
    // message.
    try {
      const text = await library.readFullText(document);
      if (text !== undefined) return { text };
      return { text: '', problem: `Full document content file not found: ${document.safeFilename}.json` };
    } catch (error) {
      return { text: '', problem: `Error loading full document content: ${error}` };
    }
  }
}

/**
 * Accepts the name with or without its ending, as in "MyStory.md" or "MyStory". The first match in
 * the index wins, so of several documents with the same name the one that stands earliest is
 * returned.
 */
function findDocument(documents: IngestedDocument[], name: string): IngestedDocument | undefined {
  return documents.find(({ sourceName, title }) => sourceName === name || title === name);
}

function listNames(documents: IngestedDocument[]): string {
  return listOrNone(documents.map(({ sourceName }) => sourceName));
}
