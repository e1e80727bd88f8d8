import { z } from 'zod';
import { createDocumentTools } from '../mcp-bridge/document-tools.js';
import { listTitled } from '../mcp-bridge/list-titled.js';
import { createPageTools } from '../mcp-bridge/page-tools.js';
import { findProfiles } from '../mcp-bridge/profiles.js';
import { dayOf } from '../mcp-bridge/texts.js';

/** The user's notebook and documents, and the journal that AI partners keep. */
export function createLibraryTools(application) {
  return [
    {
      name: 'kestrelbay_list_notebook_pages',
      description: "Lists pages of the user's notebook, those changed last first.",
      inputSchema: {
        query: z.string().optional().describe('Only those whose title holds it'),
        domain: z.string().optional().describe('Only pages of this folder'),
      },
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
    ...createDocumentTools(application),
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
