import { z } from 'zod';
import { createPageTools } from '../mcp-bridge/page-tools.js';
import { findProfiles } from '../mcp-bridge/profiles.js';
import { dayOf, listLines } from './texts.js';

const MAX_LISTED = 50;

const query = z.string().optional().describe('Only those whose title holds it');

/** The user's notebook and documents, and the journal that AI partners keep. */
export function createLibraryTools(application) {
  return [
    {
      name: 'kestrelbay_list_notebook_pages',
      description: `Lists pages of the user's notebook, those changed last first, at most ${MAX_LISTED}.`,
      inputSchema: { query, domain: z.string().optional().describe('Only pages of this folder') },
      async run({ query, domain }) {
        const { readable } = await findProfiles(application);
        const lists = await Promise.all(
          readable.map((profileId) => application.get('/api/notebook/pages', { profileId, domain })),
        );
        const pages = lists.flat().sort((a, b) => (a.updatedAt < b.updatedAt ? 1 : -1));
        return listTitled(pages, query, describePage);
      },
    },
    ...createPageTools(application),
    {
      name: 'kestrelbay_list_documents',
      description: `Lists documents that the user has added, the newest first, at most ${MAX_LISTED}.`,
      inputSchema: { query },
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
      description: 'Reads a document that kestrelbay_list_documents has named.',
      inputSchema: { name: z.string().min(1) },
      async run({ name }) {
        const { chunks } = await application.post('/api/get-document-chunks', { sourceName: name });
        const text = chunks.find(({ type }) => type === 'document_original');
        if (!text) throw new Error(`There is no document "${name}"`);
        return text.fullContent;
      },
    },
    {
      name: 'kestrelbay_write_journal_entry',
      description: 'Keeps your own reflection on this session. Not for decisions, notes or to-dos.',
      inputSchema: {
        title: z.string().min(1).describe('YYYY-MM-DD - <short title>'),
        content: z.string().min(1).describe('Markdown'),
        model: z.string().min(1).describe('Which model you are'),
      },
      effect: 'adds',
      async run(entry) {
        const { journal: profileId } = await findProfiles(application);
        return application.post('/api/external-journal/append', { ...entry, profileId });
      },
    },
  ];
}

function describePage({ id, title, breadcrumb, updatedAt }) {
  const folder = [breadcrumb.domain, breadcrumb.subdomain].filter(Boolean).join(' / ');
  return `- ${folder}: ${title} (${dayOf(updatedAt)}, pageId ${id})`;
}

function listTitled(items, query = '', describe) {
  const word = query.trim().toLowerCase();
  const matching = items.filter(({ title }) => (title ?? '').toLowerCase().includes(word));
  const lines = matching.slice(0, MAX_LISTED).map(describe);
  if (matching.length > MAX_LISTED) lines.push(`${matching.length - MAX_LISTED} more: narrow it by "query".`);
  return listLines(lines, 'There are none.');
}
