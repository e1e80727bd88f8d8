import { z } from 'zod';
import { listTitled } from './list-titled.js';

/** The documents that the user has added, such as manuals and contracts. */
export function createDocumentTools(application) {
  return [
    {
      name: 'kestrelbay_list_documents',
      description: 'Lists documents that the user has added, the newest first.',
      inputSchema: { query: z.string().optional().describe('Only those whose title holds it') },
      async run({ query }) {
        const { documents } = await application.get('/api/list-ingested-documents');
        return listTitled(
          [...documents].reverse(),
          query,
          ({ sourceName, wordCount, userSummary }) =>
            `- ${sourceName} (${wordCount} words) ${userSummary ?? ''}`,
        );
      },
    },
    {
      name: 'kestrelbay_read_document',
      description: 'Reads a document whole that a list or a search has named.',
      inputSchema: { name: z.string().min(1) },
      async run({ name }) {
        const { chunks } = await application.post('/api/get-document-chunks', { sourceName: name });
        const text = chunks.find(({ type }) => type === 'document_original');
        if (!text) throw new Error(`There is no document "${name}"`);
        return text.fullContent;
      },
    },
  ];
}
